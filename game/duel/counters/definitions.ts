// The counters of the techniques: ropes, seeds, frames, feathers. Each has an address, `namespace:counter`, under
// which its name and its bounds stand; nobody can raise a limit from outside.
import { listOf, recordOf } from '../../base/json.ts';
import { clamp, toNumber } from '../../base/numbers.ts';
import { authoredText } from '../authored.ts';
import type { CardCounter, DuelBattle, DuelSide } from '../types.ts';

export interface CounterDefinition {
  /** As players read it. */
  label: string;
  min: number;
  max: number;
  initial: number;
  format: string;
  /** False is bookkeeping that no player sees. */
  visible: boolean;
  /** Starts again at `initial` in every round. */
  roundScoped: boolean;
  /** A side must carry one of these tags to own the counter; none at all admits everybody. */
  ownerTags: readonly string[];
  /** The other side may hold it too, as a mark put on it. */
  allowExternalTarget: boolean;
}

/** Of a counter that somebody registers without one. */
export const UNNAMED_CAP = 999;
/** What a new counter is offered. It gives way to what other cards want. */
export const USUAL_COUNTER_CAP = 10;
/** What a sentence means that names none. */
export const capForGain = (amount: number): number => Math.max(USUAL_COUNTER_CAP, amount);

export type CounterDefinitionOptions = { [Field in keyof CounterDefinition]?: unknown };

function defineCounter(
  label: string,
  max: number,
  options: CounterDefinitionOptions = {},
): Readonly<CounterDefinition> {
  const min = toNumber(options.min);
  const highest = Math.max(min, max);
  return Object.freeze({
    label,
    min,
    max: highest,
    initial: clamp(toNumber(options.initial), min, highest),
    format: authoredText(options.format) || 'number',
    visible: options.visible !== false,
    roundScoped: options.roundScoped === true,
    ownerTags: Object.freeze(listOf(options.ownerTags).map(authoredText)),
    allowExternalTarget: options.allowExternalTarget === true,
  });
}

const hidden = { visible: false };
const limitless = { ownerTags: ['limitless'] };
const starRage = { ownerTags: ['star_rage'] };
const hiddenStarRage = { ...starRage, ...hidden };
const projection = { ownerTags: ['projection_sorcery'] };
const hiddenProjection = { ...projection, ...hidden };
const amber = { ownerTags: ['mythical_beast_amber'] };

export const COUNTER_DEFINITIONS: Readonly<Record<string, Readonly<CounterDefinition>>> = Object.freeze({
  'drisquane:length': defineCounter('德里斯剩余长度', 5),
  'contract_recreation:tickets': defineCounter('契约票据', 8),
  'comedian:humor': defineCounter('笑点', 6),
  'comedian:cold': defineCounter('冷场负担', 4),
  'comedian:taboo': defineCounter('禁忌负担', 80),
  'wexmoor:stance': defineCounter('斐洛恩架势', 5),
  'disaster:flameHeat': defineCounter('火焰热度', 6),
  'disaster:curseSeeds': defineCounter('咒种', 6),
  'disaster:seaLayers': defineCounter('海潮层数', 6),
  'disaster:poxCountdown': defineCounter('疱疮倒计时', 3),
  'tactical_resource:ratioWeakpoint': defineCounter('塔维森弱点', 4),
  'tactical_resource:throatStrain': defineCounter('咒言喉咙负担', 6),
  'tactical_resource:boogieTempo': defineCounter('布洛奇节奏', 5),
  'tactical_resource:constructionMaterial': defineCounter('构筑材料', 6),
  'tactical_resource:nailMarks': defineCounter('钉痕', 5),
  'tactical_resource:iceLayers': defineCounter('冰凝层数', 6),
  'tactical_resource:skyFold': defineCounter('天空折叠', 6),
  'tactical_resource:graniteCharge': defineCounter('花岗岩蓄力', 6),
  'tactical_resource:cursedObjectSediment': defineCounter('咒物沉积', 6),
  'tactical_resource:bombrixCoreCharge': defineCounter('邦布里核心充能', 5),
  'limitless:blue': defineCounter('溟蓝', 999, limitless),
  'limitless:purple_ready': defineCounter('萨尔蒙许可', 1, { ...limitless, ...hidden }),
  'blood_manipulation:pierce': defineCounter('穿', 6),
  'blood_manipulation:blood': defineCounter('血', 8),
  'blood_manipulation:_round': defineCounter('内部回合', 10000, hidden),
  'star_rage:virtual_mass': defineCounter('虚拟质量', 7, starRage),
  'star_rage:_round': defineCounter('内部回合', 10000, hiddenStarRage),
  'star_rage:_base': defineCounter('内部基准', 7, hiddenStarRage),
  'star_rage:_auto_progress': defineCounter('内部进度', 1, hiddenStarRage),
  'star_rage:_single_card_bonus_round': defineCounter('内部触发回合', 10000, hiddenStarRage),
  'black_bird_manipulation:feathers': defineCounter('乌羽', 25, { initial: 25 }),
  'black_bird_manipulation:feather_limit': defineCounter('乌羽上限', 25, { initial: 25 }),
  'black_bird_manipulation:_initial_feathers': defineCounter('内部初始乌羽', 25, { initial: 25, ...hidden }),
  // Two names each for the frame rate and its lock; they are counters of their own.
  'projection_sorcery:projectionFrame': defineCounter('投射帧率', 24, projection),
  'projection_sorcery:frame_rate': defineCounter('投射帧率', 24, projection),
  'projection_sorcery:projectionFrameLockUntil': defineCounter('出框锁定回合', 10000, hiddenProjection),
  'projection_sorcery:frame_lock_until': defineCounter('出框锁定回合', 10000, hiddenProjection),
  'projection_sorcery:handSealCount': defineCounter('结印次数', 24, projection),
  'projection_sorcery:_base': defineCounter('内部基准', 24, hiddenProjection),
  'projection_sorcery:_round': defineCounter('内部回合', 10000, hiddenProjection),
  'projection_sorcery:_turn_damage': defineCounter('内部回合伤害', 1_000_000_000, hiddenProjection),
  'projection_sorcery:_turn_damage_round': defineCounter('内部伤害回合', 10000, hiddenProjection),
  'projection_sorcery:_settled_round': defineCounter('内部结算回合', 10000, hiddenProjection),
  'projection_sorcery:_overdrive_round': defineCounter('内部超速回合', 10000, hiddenProjection),
  'projection_sorcery:_overdrive_damage_threshold': defineCounter(
    '内部超速阈值',
    1_000_000_000,
    hiddenProjection,
  ),
  'projection_sorcery:_overdrive_frame_gain': defineCounter('内部超速增帧', 24, hiddenProjection),
  'tahlix_after68_black_flash:black_flash_growth': defineCounter('黑闪递增', 80),
  'mythical_beast_amber:charge': defineCounter('电荷积蓄', 6, { ...amber, allowExternalTarget: true }),
  'mythical_beast_amber:fracture': defineCounter('琥珀裂解', 9, amber),
  'zandrovel:jackpot_gauge': defineCounter('赞德洛期待度', 120, {
    ownerTags: ['dromvell_jackpot_owner', 'jackpot'],
  }),
  'angel_extinguishment:purification': defineCounter('净化层数', 5, {
    ownerTags: ['angel_technique', 'jacobs_ladder'],
    allowExternalTarget: true,
  }),
  'miracles:stockpile': defineCounter('奇迹储备', 3),
  'ysmeer_manifestation:sustain': defineCounter('完全显现维持', 5),
});

/** With what their techniques begin a battle, whoever reads them first. */
export const TECHNIQUE_STARTS: Readonly<Record<string, number>> = {
  'drisquane:length': 5,
  'star_rage:virtual_mass': 1,
  'projection_sorcery:projectionFrame': 10,
  'projection_sorcery:_overdrive_damage_threshold': 200,
  'projection_sorcery:_overdrive_frame_gain': 3,
};

export const COUNTER_DISPLAY_LABELS: Readonly<Record<string, string>> = Object.freeze(
  Object.fromEntries(Object.entries(COUNTER_DEFINITIONS).map(([address, { label }]) => [address, label])),
);

/** Registered from outside, for all battles of the page. What players' cards bring stands on their battle. */
const customCounters = new Map<string, Readonly<CounterDefinition>>();

/** A counter by its names and its address, with what stands there. */
export interface LocatedCounter {
  namespace: string;
  counterId: string;
  address: string;
  definition: Readonly<CounterDefinition>;
}

/** An address that nobody defined becomes a permissive counter, so that a card's own names never stop a battle. */
export function locateCounter(
  namespace: unknown,
  counterId: unknown,
  { cardCounters }: Pick<DuelBattle, 'cardCounters'> = {},
  holder: DuelSide = 'left',
): LocatedCounter {
  const family = normalizeKey(namespace, 'default');
  const id = normalizeKey(counterId, 'value');
  const address = `${family}:${id}`;
  let definition = findDefinition(address, id, cardCounters?.[cardCounterKey(holder, address)]);
  if (!definition) {
    definition = defineCounter(id, 9999);
    customCounters.set(address, definition);
  }
  return { namespace: family, counterId: id, address, definition };
}

/** Each fighter's counters are named and capped by the cards that touch them. */
export const cardCounterKey = (holder: DuelSide, address: string): string => `${holder}:${address}`;

/** No card redefines the counter of a technique. */
function findDefinition(
  address: string,
  id: string,
  ofCards: CardCounter | undefined,
): Readonly<CounterDefinition> | undefined {
  if (Object.hasOwn(COUNTER_DEFINITIONS, address)) return COUNTER_DEFINITIONS[address];
  return ofCards ? defineCounter(ofCards.label || id, ofCards.max) : customCounters.get(address);
}

/** Keys come from cards too: an empty one takes its fallback, a blank one is refused. */
export function normalizeKey(value: unknown, fallback: string): string {
  const key = authoredText(value || fallback).trim();
  if (key === '') throw new Error('counter namespace/id cannot be empty');
  // The one key under which a plain record cannot hold anything.
  return key === '__proto__' ? 'proto' : key;
}

export function getCounterDefinition(namespace?: unknown, counterId?: unknown): Readonly<CounterDefinition> {
  return locateCounter(namespace, counterId).definition;
}

export function isRegisteredCounter(namespace?: unknown, counterId?: unknown): boolean {
  try {
    return Boolean(getCounterDefinition(namespace, counterId));
  } catch {
    return false;
  }
}

export function resolveCounterDisplayLabel(namespace?: unknown, counterId?: unknown): string {
  return getCounterDefinition(namespace, counterId).label;
}

export function registerCustomCounter(
  namespace: unknown,
  counterId: unknown,
  options?: CounterDefinitionOptions | null,
): void {
  const family = normalizeKey(namespace, 'default');
  const id = normalizeKey(counterId, 'value');
  const given = recordOf(options);
  const label = authoredText(given.label) || authoredText(counterId) || id;
  customCounters.set(`${family}:${id}`, defineCounter(label, toNumber(given.max, UNNAMED_CAP), given));
}

/** Forgets the custom counters of a namespace; refuses one that no counter belongs to. */
export function forgetCustomCounters(namespace: string): void {
  const belongs = (address: string): boolean => address.startsWith(`${namespace}:`);
  const custom = [...customCounters.keys()].filter(belongs);
  if (custom.length === 0 && !Object.keys(COUNTER_DEFINITIONS).some(belongs))
    throw new Error(`unregistered counter namespace: ${namespace}`);
  for (const address of custom) customCounters.delete(address);
}
