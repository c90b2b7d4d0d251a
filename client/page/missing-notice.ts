// Says what the network has not brought yet, above the page; it goes by itself once everything is there.

const PARTS = {
  pages: '对战、联机和社区等页面',
  'battle-data': '对战数据',
} as const;

export type MissingPart = keyof typeof PARTS;

const missing = new Set<MissingPart>();

export function tellMissing(part: MissingPart): void {
  missing.add(part);
  render();
}

export function tellArrived(part: MissingPart): void {
  if (missing.delete(part)) render();
}

function render(): void {
  const notice = document.getElementById('missingNotice');
  if (!notice) return;
  notice.hidden = missing.size === 0;
  const parts = [...missing].map((part) => PARTS[part]);
  notice.textContent = `网络不稳，还没有载入：${parts.join('、')}。正在重试。`;
}
