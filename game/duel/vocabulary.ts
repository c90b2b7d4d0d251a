// The duel's closed sets and their Chinese labels.

/** How many wordings a memo of cards holds: more than all shipped cards together. */
export const REMEMBERED_CARDS = 5000;

export const DUEL_SPECIAL_TERM_MAX_ROUNDS = 30;

/** Part of every battle's seed and replay key. */
export const DUEL_SYSTEM_VERSION = 'battle-system-v3.6-direct-runtime';

export const DUEL_DOMAIN_CLASS_LABELS = {
  rule_trial: '规则 / 审判',
  sure_hit_damage: '必中伤害',
  auto_attack: '自动攻击',
  control: '强控',
  environment_pressure: '环境压制',
  environment_plant: '植物环境',
  jackpot_rule: '规则 / 赌博',
  hybrid: '混合领域',
} as const;

export const DUEL_DOMAIN_BARRIER_LABELS = {
  closed_barrier: '封闭领域',
  open_barrier: '开放领域',
  incomplete_barrier: '未完成领域',
  rule_barrier: '规则型领域',
  hybrid_barrier: '混合领域',
  pseudo_domain: '类领域',
  unknown: '未知形态',
} as const;

export const DUEL_DOMAIN_COMPLETION_LABELS = {
  complete: '完成',
  incomplete: '未完成',
  unstable: '不稳定',
  conditional: '条件型',
  unknown: '未知',
} as const;

export const DUEL_DOMAIN_SWITCH_LABELS = {
  fixed: '固定',
  can_shift: '可切换',
  forced_by_context: '受环境影响',
  none: '不可切换',
  unknown: '未知',
} as const;

/** The types of the cards that are played inside a trial or a jackpot. */
export const SUB_PHASE_CARD_TYPES: ReadonlySet<string | undefined> = new Set([
  'rule_trial',
  'rule_defense',
  'jackpot',
]);

/** The battle log shows its categories in this order. */
export const DUEL_LOG_CATEGORY_LABELS = {
  resource: '资源变化',
  hand: '术式手牌',
  action: '手法选择',
  domain: '领域变化',
  response: '领域应对',
  subphase: '规则子阶段',
  trialTarget: '审判对象',
  verdict: '裁定结果',
  exorcismRuling: '祓除裁定',
  objectConfiscation: '对象没收',
  controllerRedirect: '操控链被扭转',
  meltdown: '领域崩解 / 术式烧断',
  aiNarrative: 'AI 叙事',
  system: '系统提示',
} as const;

export const DUEL_GRADE_OPTIONS = [
  { value: 'support', label: '辅助人员' },
  { value: 'grade4', label: '四级' },
  { value: 'grade3', label: '三级' },
  { value: 'grade2', label: '二级' },
  { value: 'semiGrade1', label: '准一级' },
  { value: 'grade1', label: '一级' },
  { value: 'semiSpecialGrade1', label: '特别一级' },
  { value: 'specialGradeLow', label: '低位特级' },
  { value: 'specialGrade', label: '标准特级' },
  { value: 'specialGradeHigh', label: '高位特级' },
] as const;

/** When in the story a custom character stands. */
export const DUEL_STAGE_OPTIONS = [
  { value: 'custom', label: '自定义/未锁定' },
  { value: 'tresholt', label: '特雷索' },
  { value: 'volume0', label: '0卷' },
  { value: 'velin', label: '维林' },
  { value: 'frostrendGame', label: '霜裂巡礼' },
  { value: 'corlandis', label: '科兰迪决战' },
  { value: 'heianToCorlandis', label: '平安/科兰迪基准' },
  { value: 'after68', label: '68年后' },
] as const;
