// What a character brings along besides his fields goes with the words that stood for it.
// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { els } from '../../../client/page/elements.ts';
import { readFields, writeFields } from '../../../client/workbench/character/fields.ts';
import { readCharacterAsFields } from '../../../game/authoring/pool-card/editing.ts';
import { build } from '../authoring/pool-card/workbench.ts';
import { showWholePage } from '../page/whole-page.ts';

showWholePage();

const domainScript = { domainName: '吸烟室', scriptType: 'placeholder_damage', effects: { damage: 30 } };
const made = build({ technique: '鼓掌换位', tools: '欧佛林', domain: '吸烟室', domainScript });
/**
 * The first tag is set apart because it stays first whatever is typed; the others were derived
 * from the technique and the tools.
 */
const [owner = '', ...proven] = made.specialHandTags ?? [];
/** 笑点 stands in no field of his: somebody described him so. */
const specialHandTags = [owner, 'comedian', ...proven.toReversed()];
/**
 * The same list stands under three keys, and all three have to agree for the untouched character
 * to come back equal. The derived tags are reversed on purpose, so a rebuild in the usual order
 * would be noticed.
 */
const opened = {
  ...made,
  specialHandTags,
  特殊手札: specialHandTags,
  explicitSpecialHandTags: specialHandTags,
};

/**
 * Starts from the opened character each time, so the rows do not build on one another.
 */
function typeInto(field: 'Technique' | 'Tools' | 'Domain', text: string) {
  writeFields(readCharacterAsFields(opened));
  const input = els[`duelCustom${field}`];
  if (input) input.value = text;
  return build(readFields());
}

it('saved untouched, he is the same to the letter', () => {
  expect(typeInto('Technique', '鼓掌换位')).toEqual(opened);
});

// Tags of the replaced words go, the rest keep their order and new ones are added at the end.
// Changing 欧佛林 to 冯德雷 drops obquintar, keeps cursed_tool_user, which both words give, and appends
// vondrecol.
it.each([
  ['Technique', '咒言', ['comedian', 'cursed_tool_user', 'obquintar', 'cursed_speech']],
  ['Tools', '木刀', ['comedian', 'boogie_woogie']],
  ['Tools', '冯德雷', ['comedian', 'boogie_woogie', 'cursed_tool_user', 'vondrecol']],
] as const)('with the %s %s he has the tags %j', (field, text, tags) => {
  expect(typeInto(field, text).specialHandTags).toEqual([owner, ...tags]);
});

// If the old name is still among the words it wins, even in second place.
it.each([
  ['领域展开：末班车厢', '末班车厢'],
  ['吸烟室、领域效果：必中', '吸烟室'],
  ['镜海、吸烟室', '吸烟室'],
  ['吸烟室，没有领域的人必中', '吸烟室'],
  ['简易领域、末班车厢', '末班车厢'],
  ['', undefined],
  ['没有领域', undefined],
  ['简易领域', undefined],
])('with the domain “%s” he opens %s', (text, domainName) => {
  const { domainScript: script } = typeInto('Domain', text);
  // A new name changes only domainName and keeps the rest of the script. Without a domain the
  // expected value is undefined, so the script has to be gone.
  expect(script).toEqual(domainName && { ...made.domainScript, domainName });
});
