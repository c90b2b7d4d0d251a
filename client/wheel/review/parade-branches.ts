// The branches around the parade of 奥斯克维. They are settled: whoever tunes the flow may not move them.

export const PARADE_BRANCHES = [
  {
    title: '澜塾方',
    conditions: ['W002 到达 0卷', 'W145-O1 是', 'varnothSide != true', 'W169-O1 是'],
    target: 'W078 奥斯克维结果（澜塾方）',
    result: '只开澜塾方，不开瓦诺斯伊梅方。',
  },
  {
    title: '瓦诺斯伊梅方',
    conditions: ['W173-O2 瓦诺斯，或 W076-O4 和瓦诺斯伊梅一块黑化', 'varnothSide == true', 'W169-O1 是'],
    target: 'W079 奥斯克维结果（瓦诺斯伊梅方）',
    result: '只开瓦诺斯伊梅方；W076-O4 会覆盖原澜塾方分流。',
  },
  {
    title: '旧塔尔维会侧',
    conditions: ['W173-O1 旧塔尔维会残党', 'oldThalvicSide == true', 'varnothSide == false'],
    target: '不进入 W079',
    result: '旧塔尔维会与瓦诺斯伊梅方二元对立。',
  },
  {
    title: '未加入澜塾/普通诅咒师',
    conditions: ['W145-O2 否，或 W001-O2 诅咒师但没有瓦诺斯伊梅方来源'],
    target: '不默认进入 W079',
    result: '仅记录身份或组织；等待后续独立阵营门。',
  },
] as const;
