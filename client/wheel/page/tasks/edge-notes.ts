// The transport authority's notices beside the draw button: another one after every result.

const NOTES = [
  ['转盘停稳之前', '请勿下车'],
  ['站台与命运之间', '留有空隙'],
  ['请勿投喂', '排队的那一位'],
  ['影子请一并', '带上车'],
  ['咒灵靠右站立', '左侧通行'],
  ['先下后上', '死者优先'],
  ['遗失的咒力', '请到二号窗口领取'],
  ['末班车以后', '还有一班'],
  ['请勿倚靠指针', '它在上班'],
  ['咒具请装袋', '长柄的请斜拿'],
  ['帐内通话', '按长途计费'],
  ['本站座位', '可能有人'],
] as const;

export function getEdgeNote(resultCount: number): readonly [string, string] {
  return NOTES[resultCount % NOTES.length] ?? NOTES[0];
}
