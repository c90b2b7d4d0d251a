// What becomes of a character that the server has not taken.
import type { LoginCardCharacterEntry, LoginCardPayload } from '../../../game/login-card/types.ts';
import { supportsManagedLoginCardStorage } from '../files/phone-library.ts';
import { isSetAside } from '../session/unsent.ts';

interface Answer {
  ok: boolean;
  reason?: string;
  /** When the server answered. */
  status?: number;
}

/** Ask after the session was stored. */
export function describeWhereKept(
  payload: LoginCardPayload,
  entry: LoginCardCharacterEntry,
  answer: Answer,
): string {
  const whenSent = payload.serverAccount ? tellWhenSent(answer) : '下次读取这张登录卡时会自动补传';
  const kept = `这名角色已留在登录卡里，${whenSent}。`;
  // The phone's library takes the card's file with every save.
  if (supportsManagedLoginCardStorage()) return kept;
  if (isSetAside(payload, entry)) return `${kept}传到服务器之前，它只存在这个浏览器里。`;
  return '浏览器存储已满。传到服务器之前，这名角色只在当前标签页里，关闭后会丢失：请现在到“对战设置 > 管理卡面角色”导出登录卡副本。';
}

function tellWhenSent({ reason, status = 503 }: Answer): string {
  if (reason === 'character-limit-reached') return '删去一个旧角色后会自动补传';
  return status >= 500 ? '连上服务器后会自动补传' : '还没有存到服务器';
}
