// An open domain takes over its owner's ground: a line colour fills it, its lower edge is cut in the domain's own
// shape, and the authorities have a word to say about it.
import { getDuelDomainProfileForCharacter } from '../../../../game/duel/domains/profiles.ts';
import { getDuelResourcePair } from '../../../../game/duel/resources/resource.ts';
import type { DomainProfileState, DuelBattle, DuelSide } from '../../../../game/duel/types.ts';

export interface DomainLook {
  /** One of the wheel's lines, and never a yellow one. */
  colour: string;
  /** The violets carry white text. */
  isDeep?: true;
  /** The styles know the shape by this word. */
  cut: string;
  /** A real regulation for an impossible case, of at most 14 characters. */
  notice: string;
}

export const DOMAIN_LOOKS: ReadonlyMap<string, DomainLook> = new Map<string, DomainLook>([
  ['ketrow_serathune', { colour: '#3a86ff', cut: 'barcode', notice: '本站广播较多，不必全部听完。' }],
  ['morvane_kelvistane', { colour: '#ff3b30', cut: 'saw', notice: '站台正在切分，请勿站在线上。' }],
  ['selvique_thaumelor', { colour: '#f15bb5', cut: 'fingers', notice: '请保管好灵魂，谨防他人触碰。' }],
  [
    'pholbri_horizon_of_captivating_oshvelline',
    { colour: '#00bbf9', cut: 'sea', notice: '本站台现为海滩，请勿下水。' },
  ],
  [
    'ysquell_wisterhal',
    { colour: '#7c3aed', isDeep: true, cut: 'puddles', notice: '地面影子未干，请小心脚下。' },
  ],
  [
    'bralvent_pellisord',
    { colour: '#8338ec', isDeep: true, cut: 'bench', notice: '本站台现为法庭，请勿喧哗。' },
  ],
  ['dromvell_zandrovel', { colour: '#06d6a0', cut: 'balls', notice: '本站台正在开奖，请勿拍打。' }],
  ['burrask_brasquor', { colour: '#fb5607', cut: 'peaks', notice: '本站台现为火山，暂停供暖。' }],
  ['ondreth_gelsomere', { colour: '#80ed99', cut: 'leaves', notice: '本站台正在开花，请勿采摘。' }],
  ['smallpox_deity_plague_coffin', { colour: '#00c2a8', cut: 'nails', notice: '本站台现为墓地，请勿久留。' }],
]);

export interface OpenDomain extends DomainLook {
  side: DuelSide;
  name: string;
  /** None for a domain that was opened without a profile. */
  opened: DomainProfileState | undefined;
}

export function findOpenDomain(battle: DuelBattle, side: DuelSide): OpenDomain | undefined {
  const { domain } = getDuelResourcePair(battle, side);
  if (!domain.active || battle.resolved) return undefined;
  const opened = battle.domainProfileStates[side];
  // One that a scene has set up was never opened, and is its owner's all the same.
  const domainId = opened?.domainId ?? getDuelDomainProfileForCharacter(battle[side])?.id;
  const look = DOMAIN_LOOKS.get(domainId ?? '') ?? PLAIN_LOOK;
  return { ...look, side, opened, name: opened?.domainName || domain.name || '领域' };
}

const PLAIN_LOOK: DomainLook = { colour: '#536dfe', cut: 'plain', notice: '本站台临时改建，敬请谅解。' };
