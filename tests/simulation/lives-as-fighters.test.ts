// What the record of a life says, the fighter that is exported from it can do. `EXPORTED_LIVES=5000` makes it a long run.
import { expect, it } from 'vitest';
import { readImportAsFields } from '../../game/authoring/pool-card/imports/fields.ts';
import { evaluateDuelCharacterCard } from '../../game/duel/fighters/evaluation/evaluate.ts';
import { pickDuelDomainHandCandidates } from '../../game/duel/hand/dealing/domain-hand.ts';
import { getActionId } from '../../game/duel/hand-card.ts';
import { hasTechniqueNow, isDomainExpansionTechniqueText } from '../../game/life-wheel/answers.ts';
import { buildStrengthSnapshot } from '../../game/life-wheel/strength/strength-snapshot.ts';
import { buildCombatPowerExportCharacter } from '../../game/records/duel-character.ts';
import { liveLife, openDocuments } from '../../scripts/lives/life.ts';
import { accepted, build } from '../unit/authoring/pool-card/workbench.ts';
import { seat } from '../unit/duel/gates/seat.ts';
import { loadShippedDuel, shippedBattle } from '../unit/duel/shipped.ts';

loadShippedDuel();
openDocuments();
const LIVES = Number(process.env.EXPORTED_LIVES ?? 150);

/**
 * The order counts twice: `find` takes the first pair whose name occurs in a learned technique,
 * and whoever has a domain is tested with the first pair.
 */
const ANSWERS = [
  ['领域展延', 'domain_clash'],
  ['简易领域', 'simple_domain_guard'],
  ['dudi', 'hollow_wicker_basket_guard'],
  ['vize', 'falling_blossom_emotion'],
] as const;

it(`${LIVES} lives fight with what they have learned`, () => {
  const wrong: string[] = [];
  for (let seed = 1; seed <= LIVES; seed += 1) {
    // The life stays in shared state, which `buildStrengthSnapshot` and `hasTechniqueNow` read
    // without arguments, so the checks of a seed must be done before the next life starts.
    const { flags } = liveLife(seed);
    const strength = buildStrengthSnapshot();
    if (!strength) continue;
    const character = buildCombatPowerExportCharacter(strength);
    // Brings flags and tags into the names that ANSWERS is searched by. The tag
    // hollow_wicker_basket, for example, becomes dudi and so leads to hollow_wicker_basket_guard.
    const learned = [
      ...(flags.advancedTechniques ?? []),
      ...(flags.curseSpecialDomain ? ['领域展开'] : []),
      ...(flags.curseDomainAmplification ? ['领域展延'] : []),
      ...(character.specialHandTags.includes('hollow_wicker_basket') ? ['dudi'] : []),
    ];
    const hasDomain = learned.some(isDomainExpansionTechniqueText);
    const answer = ANSWERS.find(([name]) => learned.some((technique) => technique.includes(name)));

    const profile = evaluateDuelCharacterCard(build(accepted(readImportAsFields({ character }))));
    const battle = shippedBattle(profile, 'tahlix_brenvoch_velin');
    const { actor, opponent, offered, pool } = seat(battle);
    // Both directions count: a domain that was learned but is refused, and one that is offered
    // without having been learned.
    if (offered('domain_expand').available !== hasDomain) wrong.push(`${seed}: 领域展开`);
    // From here on the opponent's domain is open, and the answers below are tested against it. The
    // check of domain_expand comes before this change.
    opponent.domain.active = true;
    // Without a domain and without an answer, `id` is undefined and both checks of answers are
    // skipped.
    const [, id] = hasDomain ? ANSWERS[0] : (answer ?? []);
    if (id && !offered(id).available) wrong.push(`${seed}: ${id} is refused`);
    // Whoever has a domain answers by opening it.
    const held = pickDuelDomainHandCandidates(actor, opponent, battle).map(getActionId);
    if (id && !held.includes(hasDomain ? 'domain_expand' : id)) wrong.push(`${seed}: ${id} is not dealt`);

    // 自定义 is for its player to write.
    const { techniqueName, specialHandTags } = character;
    // Cards written by the player are left out, and of the others the first tag alone is compared.
    const ownsCards = pool().some(
      ({ customDuelCard, matchTags = [] }) => !customDuelCard && specialHandTags.includes(matchTags[0] ?? ''),
    );
    if (hasTechniqueNow() && techniqueName !== '自定义' && !ownsCards)
      wrong.push(`${seed}: ${techniqueName}`);
  }
  // Faults are gathered over all lives, so a failure lists each seed concerned and what was wrong.
  expect(wrong).toEqual([]);
});
