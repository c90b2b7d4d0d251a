// What a summoning card brings onto the field: the unit, where it stands, who commands it and what it can do.

import { isRecord, type JsonRecord, ownEntry, recordOf } from '../../../base/json.ts';
import { toNumber } from '../../../base/numbers.ts';
import { authoredText } from '../../authored.ts';
import type { DuelAction } from '../../types.ts';
import { textsOf } from '../reading.ts';
import { getDuelCardTemplateIndex } from '../template-index.ts';
import type { PreviewLine } from './preview-lines.ts';
import { formatPlainNumber as plain } from './preview-text.ts';

/**
 * Describes what a summoning card puts on the field, or gives nothing when no summon record is
 * found on the action or the template. The unit's own card is looked up by id and asked first for
 * its stats and rules, with the template and the action after it. Sources chained by || pass over
 * 0 and empty text as if they were absent. Lines that do not apply stay in the result as empty
 * texts for the caller to drop.
 */
type Source = Readonly<JsonRecord>;

const controlLabels: Readonly<Record<string, string>> = {
  player_controlled: '友方控制',
  temporary_player_controlled: '临时友方控制',
  neutral_uncontrolled: '中立失控',
  neutral_berserk: '中立狂暴',
};

export function describeSummon(action: DuelAction, template: Source): PreviewLine[] {
  const spec = action.summonSpec || template.summonSpec;
  if (!isRecord(spec)) return [];
  const card = getDuelSummonedUnitTemplate(spec);
  // The first record found is taken whole and never merged with the others: stats on the unit's
  // card that lack maxHp hide a maxHp in the template, and the line about the unit is then
  // missing.
  const unit = recordOf(card?.unitStats || template.unitStats || action.unitStats);
  const guard = recordOf(card?.guardRules || action.guardRules || unit.guardRules);

  const name = authoredText(card?.name || spec.unitName || spec.unitCardId || '召唤单位');
  const control = authoredText(spec.control || unit.control || '');
  // A duration of 0 passes on to the next source, so a spec cannot switch off the unit's duration
  // by writing 0.
  const rounds = toNumber(
    spec.durationRounds || unit.durationRounds || template.durationRounds || action.durationRounds,
  );
  const lasting = rounds > 0 ? `，持续 ${plain(rounds)} 回合` : '';
  const placement = getDuelSummonPlacementLabel(spec, unit, card);
  // Berserk control is enough by itself, even when the unit has no card with targeting rules.
  const neverGuards = recordOf(card?.targetingRules).neverCountsAsGuard || control === 'neutral_berserk';
  // Here a written 0 does count: a spec with upkeep 0 beside a unit with 3 summons without upkeep,
  // and no line is told.
  const upkeep = toNumber(spec.maintenanceCeCost ?? unit.maintenanceCeCost);
  const upkeepCard = authoredText(spec.requiresMaintenanceCardId || '');
  return [
    ['status', `召唤：${name}，位置：${placement}，控制：${getDuelSummonControlLabel(control)}${lasting}。`],
    ['combat', toNumber(unit.maxHp) > 0 ? describeUnit(unit, card) : ''],
    ['risk', neverGuards ? '目标规则：该召唤物为狂暴 / 非守护单位，不会替任何一方承担攻击。' : ''],
    ['status', guard.interceptsOpponentAttacks ? '守护规则：存活期间可优先承接对手攻击判定。' : ''],
    ['resource', upkeep > 0 ? `召唤维持：每回合咒力 ${plain(upkeep)}。` : ''],
    ['condition', upkeepCard && `维持：生成或要求维持牌 ${upkeepCard}。`],
  ];
}

/**
 * A control that the table does not know is shown as written.
 */
function getDuelSummonControlLabel(control: string): string {
  return ownEntry(controlLabels, control) || control || '未指定';
}

/** The card that describes the unit, when it has one. */
function getDuelSummonedUnitTemplate(spec: Source): Source | undefined {
  // An id that the index does not hold gives no card, which is why callers read the result with
  // optional access.
  const unitId = authoredText(spec.unitCardId || spec.unitId || '');
  return getDuelCardTemplateIndex().cardById[unitId];
}

function describeUnit(unit: Source, card: Source | undefined): string {
  // A damage of 0 in the stats gives way to the card's own damage, then to that of its effect.
  const damage = unit.damage || card?.damage || recordOf(card?.effect).damage || 0;
  const share = (ratio: unknown): string => `${plain(toNumber(ratio) * 100)}%`;
  return `召唤单位：体势 ${plain(unit.maxHp)}，基础伤害 ${plain(damage)}，防御 ${plain(unit.block || 0)}，减伤 ${share(unit.damageReductionRatio)}，穿透 ${share(unit.blockIgnoreRatio)}。`;
}

const SHIKIGAMI_ZONE = 'shikigami_zone';
const cursedSpirits = /curse_spirit_manipulation|咒灵|奥洛佩|希瑟莉|卢内瓦/i;
const shikigami = /ten_shadows|十影|zud|式神|shadow_/i;

/** Cursed spirits and shikigami stand in zones of their own, whatever the card calls them. */
function getDuelSummonPlacementLabel(spec: Source, unit: Source, card: Source | undefined): string {
  // A written zone label from any of the three sources ends the search; the words are weighed only
  // without one.
  const ofCard = recordOf(card?.unitStats);
  const zone = authoredText(spec.zoneLabel || unit.zoneLabel || ofCard.zoneLabel || '');
  if (zone) return zone;
  const placement = authoredText(spec.placement || unit.placement || ofCard.placement || '');
  // Names, ids, lanes and tags are joined into one text, so a hint in any of them can decide the
  // zone.
  const words = [
    placement,
    spec.summonLane,
    unit.summonLane,
    spec.unitCardId,
    spec.unitName,
    card?.cardId,
    card?.name,
    ...textsOf(card?.tags),
  ]
    .map((word) => authoredText(word || ''))
    .join(' ');
  // Cursed spirits are tested first, since they may stand in the shikigami zone too and would
  // otherwise lose their own label. With placement "front" the text reads "咒灵式神区 / front".
  if (cursedSpirits.test(words))
    return placement === SHIKIGAMI_ZONE ? '咒灵式神区' : `咒灵式神区 / ${placement || '战场'}`;
  if (placement === SHIKIGAMI_ZONE || shikigami.test(words)) return '式神区';
  return placement || '未指定';
}
