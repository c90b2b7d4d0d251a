// The definition library: what a player can pick instead of typing it. Most entries are answers of the life wheel.
import { collectCustomDuelTexts, splitCustomDuelList } from '../../character/custom-texts.ts';
import type { MechanismsDocument } from '../../character/mechanism-cards.ts';
import type { DuelCharacterCard } from '../../duel/types.ts';
import type { LibrarySelection } from './types.ts';

/** The four shelves that join a text field, and the two whose picks are kept by themselves. */
export type Shelf = keyof LibrarySelection | 'mechanismTags' | 'toolTags';

/** With 领域展开 before it, a name means a domain even where the rules do not know the name. */
const DUEL_CURATED_DOMAIN_TAGS = [
  '领域展开',
  ...['瑟拉顿', '凯维斯坦', '陶梅洛', '奥什维', '维斯特哈', '佩利索', '赞德洛'].map(
    (name) => `领域展开：${name}`,
  ),
];

const DUEL_CURATED_EXTERNAL_RESOURCES = [
  '式神资源',
  '咒灵库存',
  '咒骸/傀儡军团',
  '僵尸军团',
  '尸体操控素材',
  '咒具库',
  '领域坐标/结界资源',
  '十影式神',
  '已调幅布丽默拉',
  '伊斯蜜资源',
  '武器库咒灵',
];

/** No entry may hold a comma: in a field it would fall in two, and each half would be paid for. */
export function buildDefinitionLibrary(
  optionsOf: (wheelId: number) => string[],
  { mechanisms = [], cursedTools = [] }: MechanismsDocument,
): Record<Shelf, string[]> {
  const prefixed = (prefix: string, texts: string[]) => texts.map((text) => prefix + text);
  const named = (cards: readonly { id?: string; displayName?: string }[]) =>
    collectCustomDuelTexts(cards.map(({ id, displayName }) => displayName || id));
  const techniques = optionsOf(WHEELS.technique);
  return {
    techniques: collectCustomDuelTexts(techniques, '自定义尸体/僵尸操术', '自定义结界术式'),
    domains: collectCustomDuelTexts(
      DUEL_CURATED_DOMAIN_TAGS,
      prefixed('领域类型：', optionsOf(WHEELS.domainForm)),
      prefixed('领域效果：', optionsOf(WHEELS.domainEffect)),
    ),
    advanced: collectCustomDuelTexts(optionsOf(WHEELS.skill), optionsOf(WHEELS.talent), named(mechanisms)),
    resources: collectCustomDuelTexts(
      DUEL_CURATED_EXTERNAL_RESOURCES,
      techniques.filter((text) => COMMANDS_OTHERS.test(text)),
      prefixed(
        '术式资源：',
        optionsOf(WHEELS.attribute).filter((text) => KEEPS_A_STOCK.test(text)),
      ),
    ),
    mechanismTags: named(mechanisms),
    toolTags: named(cursedTools),
  };
}

/** The login card's editor knows words alone: whoever takes a pick's word off there means the pick. */
export function dropUnnamedPicks(card: DuelCharacterCard, before: DuelCharacterCard) {
  const keep = (picks: string[] = [], wordsOf: (card: DuelCharacterCard) => readonly string[]) => {
    const [words, former] = [wordsOf(card), wordsOf(before)];
    return picks.filter((pick) => words.includes(pick) || !former.includes(pick));
  };
  const traitsOf = ({ innateTraits = [] }: DuelCharacterCard) => innateTraits;
  const { selectedLibrary: library, selectedMechanisms, selectedToolTags } = card;
  return {
    ...(library && {
      selectedLibrary: {
        ...library,
        techniques: keep(library.techniques, ({ techniqueName }) => splitCustomDuelList(techniqueName)),
        domains: keep(library.domains, ({ domainProfile }) => splitCustomDuelList(domainProfile)),
        advanced: keep(library.advanced, traitsOf),
        resources: keep(library.resources, ({ externalResource }) => splitCustomDuelList(externalResource)),
      },
    }),
    ...(selectedMechanisms && { selectedMechanisms: keep(selectedMechanisms, traitsOf) }),
    ...(selectedToolTags && { selectedToolTags: keep(selectedToolTags, ({ loadout = [] }) => loadout) }),
  };
}

const WHEELS = { technique: 11, skill: 45, talent: 47, domainForm: 51, domainEffect: 52, attribute: 88 };
const COMMANDS_OTHERS = /式神|咒灵|操术|傀儡|付丧|降灵|模仿/;
const KEEPS_A_STOCK = /式神|操术|空间|假想|概念|元素/;
