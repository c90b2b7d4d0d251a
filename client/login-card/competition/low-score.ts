// A life that is stored or abandoned with very little strength is reported to the board of the weakest.
import { buildStrengthSnapshot } from '../../../game/life-wheel/strength/strength-snapshot.ts';
import { UNNAMED_CHARACTER } from '../../../game/login-card/characters.ts';
import { LOW_SCORE_BELOW } from '../../../game/login-card/points-terms.ts';
import type { CombatPowerExportCharacter } from '../../../game/records/duel-character.ts';
import { state } from '../../../game/state/state.ts';
import { loginCard } from '../port.ts';
import { askServer, type ServerResult, skipped } from '../server/transport.ts';

/** Never fails and tells the player nothing: the board is no reason to hold up a draft. */
export async function submitLowScoreRecordForCurrentWheel(
  character?: CombatPowerExportCharacter,
): Promise<ServerResult> {
  const card = loginCard();
  const identity = card.getCompetitionIdentity?.();
  // Both checks come before the snapshot is built, so another kind of card, or a points card
  // without a group, costs no work and sends no request.
  if (identity?.cardType !== 'pointsCompetition' || !identity.group) return skipped('group-missing');
  const { flags } = state;
  const strength = buildStrengthSnapshot();
  // The fresh snapshot wins over the score kept in the flags. With neither, NaN stands for an
  // unknown score; a default of 0 could pass for a very weak life.
  const score = strength?.gradeEffectiveScore ?? flags.gradeEffectiveScore ?? Number.NaN;
  // NaN >= LOW_SCORE_BELOW is false, so the finite check is what stops an unknown score. A score
  // exactly at the limit is not reported.
  if (!Number.isFinite(score) || score >= LOW_SCORE_BELOW) return skipped('score-not-low');

  const { cardId, nickname, competitionName, seasonId, group } = identity;
  const drawId = flags.pointsCompetitionDrawCycleId ?? '';
  // An empty draw id falls through to the stored run's key. With either one, the same life and
  // score give the same recordId again; with neither, the current time takes the place.
  const characterId = drawId || flags.competitionStoredDraftRunKey || '';
  const body = {
    recordId: [cardId, characterId || Date.now().toString(36), score.toFixed(4)].join('-'),
    cardId,
    nickname,
    competitionName,
    seasonId,
    group,
    characterId,
    characterName: character?.displayName || UNNAMED_CHARACTER,
    visibleGrade: flags.sorcererGradeLabel || character?.visibleGrade || '',
    score,
    combatPower: strength?.instantCombatProfile.combatPowerUnit.value ?? 0,
    drawId,
    createdAt: new Date().toISOString(),
  };
  return askServer(
    { path: '/api/points-low-score', body, token: card.getRankedAccessToken?.() },
    { refused: (status) => `区区榜提交失败：${status}`, unavailable: () => '区区榜提交失败。' },
  );
}
