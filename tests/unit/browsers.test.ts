// Finds what the game asks of a browser and the oldest ones do not have: the build lowers syntax only, and one missing
// method locks out whole phones. It goes by names, so a name that the game declares itself says nothing.
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { CompatStatement } from '@mdn/browser-compat-data';
import compatData from '@mdn/browser-compat-data/forLegacyNode';
import { type ESTree, parseSync, Visitor } from 'vite';
import { expect, test } from 'vitest';
import { OLDEST_BROWSERS } from '../../scripts/build/browsers.ts';

/** Where a browser does not know them, the page looks a little plainer and that is all. */
const MAY_BE_MISSING = [
  'text-wrap: balance',
  'text-wrap: pretty',
  'text-wrap: wrap',
  'text-spacing-trim: space-all',
  'field-sizing: content',
  'forced-color-adjust: none', // nor forced colours
  'overflow-anchor: none',
  'overscroll-behavior',
  'scrollbar-color',
  'scrollbar-width: none',
  'scrollbar-width: thin',
  '-webkit-tap-highlight-color',
  ':user-invalid',
];

/** A feature with its own features by name, as the data nests them. */
type Feature = { __compat?: CompatStatement } & { [name: string]: Feature };
/**
 * The cast goes through unknown because the nested features are read by arbitrary names, which the
 * package's own types do not allow for.
 */
const { api, javascript, css } = compatData as unknown as Record<string, Record<string, Feature>>;

/**
 * One browser that lacks the feature is enough to make it young. A name without support data is
 * not young, so callers may pass the result of any failed lookup.
 */
function isYoung(feature: Feature | undefined): boolean {
  const support = feature?.__compat?.support;
  if (!support) return false;
  return Object.entries(OLDEST_BROWSERS).some(([browser, oldest]) => {
    // The data gives one statement or a list of them, and flat() makes a list of both. A browser
    // that the data leaves out yields an empty list, and so the feature counts as young.
    const statements = [support[browser as keyof typeof OLDEST_BROWSERS] ?? []].flat();
    // "≤37" is read as 37. A version_added of false becomes NaN, and no comparison with NaN holds,
    // so it counts as missing. Support that was removed again or sits behind a flag does not count
    // either.
    return !statements.some(
      ({ version_added, version_removed, flags }) =>
        Number.parseFloat(String(version_added).replace('≤', '')) <= oldest && !version_removed && !flags,
    );
  });
}

/** The names of features that are young wherever they occur: `Array` has an old `at`, but no old `toSorted`. */
function namesOfYoung(features: Record<string, Feature> = {}): Set<string> {
  // Maps a name to whether it has been young in all places so far. Once false it stays false, in
  // whatever order the places are visited.
  const found = new Map<string, boolean>();
  const visit = (inside: Record<string, Feature>, isHolderYoung: boolean): void => {
    for (const [fullName, feature] of Object.entries(inside)) {
      if (fullName === '__compat') continue;
      // What belongs to a young holder cannot be reached without it, so it is young whatever its
      // own data says.
      const young = isHolderYoung || isYoung(feature);
      // The data marks static members and events with a suffix that code does not write, so it has
      // to go before names are compared.
      const name = fullName.replace(/_(static|event)$/, '');
      if (feature.__compat) found.set(name, young && found.get(name) !== false);
      // Groups without data of their own are not recorded, but their members still have to be
      // visited.
      visit(feature, young);
    }
  };
  visit(features, false);
  return new Set([...found].filter(([, young]) => young).map(([name]) => name));
}

const youngMembers = namesOfYoung({ ...api, ...javascript?.builtins });
const youngFunctions = namesOfYoung(css?.types);

/**
 * Gathers the names used and the names declared over all sources first and compares them
 * afterwards, so a declaration in one file also excuses a use in another.
 */
function findYoungCode(sources: readonly string[]): string[] {
  const used = new Set<string>();
  const declared = new Set<string>();
  // Nodes that are no plain identifier, such as a string key in brackets or a private name, are
  // passed over.
  const note = (names: Set<string>) => (node: ESTree.Node | null) => {
    if (node?.type === 'Identifier') names.add(node.name);
  };
  const [use, declare] = [note(used), note(declared)];
  const visitor = new Visitor({
    MemberExpression: ({ property }) => use(property),
    CallExpression: ({ callee }) => use(callee),
    NewExpression: ({ callee }) => use(callee),
    Property: ({ key }) => declare(key),
    MethodDefinition: ({ key }) => declare(key),
    PropertyDefinition: ({ key }) => declare(key),
    TSPropertySignature: ({ key }) => declare(key),
    TSMethodSignature: ({ key }) => declare(key),
    FunctionDeclaration: ({ id }) => declare(id),
    VariableDeclarator: ({ id }) => declare(id),
  });
  for (const source of sources) visitor.visit(parseSync('source.ts', source).program);
  return [...used].filter((name) => youngMembers.has(name) && !declared.has(name));
}

function findYoungStyles(source: string): string[] {
  // Comments go first because they may hold braces and semicolons, which would cut the text in the
  // wrong places.
  const plain = source.replace(/\/\*[\s\S]*?\*\/|var\([^()]*\)/g, '');
  // Cuts the sheet into pieces with the sign that ends them: "{" closes a selector or an at-rule's
  // head, ";" and "}" a declaration. "a:hover { color: red }" gives "a:hover " with "{" and "
  // color: red " with "}".
  return [...plain.matchAll(/([^{};]+)([{;}])/g)].flatMap(([, part = '', end]) => {
    const atRule = /^\s*@([\w-]+)/.exec(part)?.[1];
    if (atRule) return isYoung(css?.['at-rules']?.[atRule]) ? [`@${atRule}`] : [];
    if (end === '{')
      return Array.from(part.matchAll(/::?([a-z][\w-]*)/g))
        .filter(([, name = '']) => isYoung(css?.selectors?.[name]))
        .map(([selector]) => selector);
    const [property = '', value = ''] = part.split(':').map((side) => side.trim());
    const feature = css?.properties?.[property];
    // The lookbehind keeps out units and custom names: "px" in 10px follows a digit, "accent" in
    // --accent a hyphen. A bracket stays on the word to mark a function.
    const words = value.match(/(?<![\w-])[a-z][\w-]*\(?/g) ?? [];
    // Functions are looked up among the CSS types for any property, keywords among the features of
    // this one property.
    const young = words.filter((word) =>
      word.endsWith('(') ? youngFunctions.has(word.slice(0, -1)) : isYoung(feature?.[word]),
    );
    // A young value is reported with its property, a young property by its name alone. The entries
    // of MAY_BE_MISSING must be spelled in the same two ways to match.
    if (young.length > 0) return young.map((word) => `${property}: ${word}`);
    return isYoung(feature) ? [property] : [];
  });
}

function read(folder: string, ending: string): string[] {
  return readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((name) => name.endsWith(ending))
    .map((name) => readFileSync(join(folder, name), 'utf8'));
}

test('the oldest browsers know all that the code calls', () => {
  expect(findYoungCode(['game', 'client', 'site'].flatMap((folder) => read(folder, '.ts')))).toEqual([]);
  // A sample with a known result shows that the search does find something; otherwise an empty
  // list above would prove little.
  expect(findYoungCode(['list.findLast(isOpen); list.toSorted()'])).toEqual(['toSorted']);
});

test('the oldest browsers know all that the styles need', () => {
  const young = new Set(read('site', '.css').flatMap(findYoungStyles));
  // The set leaves one entry for a feature that several sheets use.
  expect([...young].filter((feature) => !MAY_BE_MISSING.includes(feature))).toEqual([]);
  expect(findYoungStyles('a:hover { color: color-mix(in srgb, red, blue) }')).toEqual(['color: color-mix(']);
});
