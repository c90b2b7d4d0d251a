// The character editor's fields: filled from a draft, and read back into one.
import { type JsonRecord, keysOf, recordFor } from '../../../game/base/json.ts';
import { memberOf } from '../../../game/base/lists.ts';
import { CARD_RISKS } from '../../../game/duel/battle-cards/format.ts';
import { CARD_RISK_LABELS } from '../../../game/duel/cards/vocabulary.ts';
import { getLoginCardEditableHands } from '../../../game/login-card/canonical-hands.ts';
import { UNNAMED_CHARACTER } from '../../../game/login-card/characters.ts';
import {
  type CharacterTexts,
  describeCharacter,
  describeHand,
  editCharacter,
  editHand,
  type HandTexts,
} from '../../../game/login-card/editing.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup, show } from '../../page/markup.ts';

/**
 * Moves one character between a JSON draft and the editor's fields. `fillForm` turns the draft
 * into texts, puts them into the fixed fields and draws one row for each hand;
 * `buildLoginCardEditorDraftFromGraphical` reads the same fields and rows and lays them over the
 * draft. Both ways go through the two tables of fields below, so writing and reading use the same
 * selectors. A hand keeps only its place in the draft, which is why reading needs the very draft
 * that was drawn. `lockForm` has to follow each filling, since newly drawn rows come without a
 * `disabled` attribute.
 */
type Field = HTMLInputElement | HTMLSelectElement;

/**
 * Typed by `keyof CharacterTexts`, so a text without a selector does not compile. The selectors
 * are looked up inside the editor panel, not in the whole page.
 */
const CHARACTER_FIELDS: Readonly<Record<keyof CharacterTexts, string>> = {
  displayName: '#loginCardEditDisplayName',
  visibleGrade: '#loginCardEditVisibleGrade',
  stage: '#loginCardEditStage',
  techniquePower: '#loginCardEditTechniquePower',
  cursedEnergy: '[data-login-card-stat="cursedEnergy"]',
  control: '[data-login-card-stat="control"]',
  efficiency: '[data-login-card-stat="efficiency"]',
  body: '[data-login-card-stat="body"]',
  martial: '[data-login-card-stat="martial"]',
  talent: '[data-login-card-stat="talent"]',
  techniqueText: '#loginCardEditTechniqueText',
  domainProfile: '#loginCardEditDomainProfile',
  loadout: '#loginCardEditLoadout',
  traits: '#loginCardEditTraits',
};

/**
 * Rows show their fields in the order of `keysOf` over this table. `text` and `number` become the
 * input's own `type` attribute; `risk` draws a select instead.
 */
const HAND_FIELDS: Readonly<Record<keyof HandTexts, [label: string, kind: 'text' | 'number' | 'risk']>> = {
  name: ['名称', 'text'],
  type: ['类型', 'text'],
  risk: ['风险', 'risk'],
  ce: ['CE', 'number'],
  damage: ['伤害', 'number'],
  block: ['防御', 'number'],
  stability: ['稳定', 'number'],
  domainLoad: ['领域负荷', 'number'],
  summary: ['说明（只改文字，效果不变）', 'text'],
};

export function fillForm(draft: Readonly<JsonRecord>): void {
  const texts = describeCharacter(draft);
  show(els.loginCardCharacterEditorTitle, html`图形化编辑：${texts.displayName || UNNAMED_CHARACTER}`);
  for (const key of keysOf(CHARACTER_FIELDS)) {
    const field = findField(CHARACTER_FIELDS[key]);
    // A field that the page lacks is passed over here, and `readField` later gives an empty string
    // for it.
    if (field) field.value = texts[key];
  }
  // The place in this list becomes the row's index, so reading must take its hands from the same
  // function.
  const hands = getLoginCardEditableHands(draft).map(describeHand);
  const none = html`<li class="help">该角色暂无可编辑特殊手札。仍可通过自定义角色页新增后再存入登录卡。</li>`;
  // The note is a list item without `data-login-card-hand-row`, so reading the form finds no hand
  // in it.
  show(els.loginCardHandEditorList, hands.length > 0 ? html`${hands.map(drawHandRow)}` : none);
}

/** `draft` is the one from which the form was filled: a row names its hand by its place there. */
export function buildLoginCardEditorDraftFromGraphical(draft: Readonly<JsonRecord>): JsonRecord {
  const sources = getLoginCardEditableHands(draft);
  const rows = els.loginCardHandEditorList?.querySelectorAll<HTMLElement>('[data-login-card-hand-row]') ?? [];
  const hands = [...rows].map((row) => {
    // Taken from the attribute, not from the row's present position. Of rows 0, 1 and 2, removing
    // row 1 leaves 0 and 2, and the last still finds `sources[2]`; its position, 1, would give it
    // the removed hand's data.
    const place = Number(row.dataset.loginCardHandOriginalIndex);
    const texts = recordFor(keysOf(HAND_FIELDS), (key) => readField(`[data-login-card-hand="${key}"]`, row));
    // A place without a source starts from an empty hand. `editHand` counts from one, so place 2
    // is passed as 3.
    return editHand(sources[place] ?? {}, texts, place + 1);
  });
  const texts = recordFor(keysOf(CHARACTER_FIELDS), (key) => readField(CHARACTER_FIELDS[key]));
  return editCharacter(draft, texts, hands);
}

/**
 * The one field that the editor saves on a locked card.
 */
export const readName = (): string => readField(CHARACTER_FIELDS.displayName);

/** The name stays open, and so do saving, closing and the rows' own buttons. */
export function lockForm(isLocked: boolean): void {
  const name = findField(CHARACTER_FIELDS.displayName);
  const fields = els.loginCardCharacterEditor?.querySelectorAll('input, select, textarea') ?? [];
  // The query finds no buttons, so the two JSON buttons are added by hand. Whatever else is left
  // out of this list stays usable on a locked card.
  for (const control of [...fields, els.loginCardApplyJsonBtn, els.loginCardRefreshJsonBtn])
    if (control !== name) control?.toggleAttribute('disabled', isLocked);
}

/**
 * Without `within`, also when `readField` hands on `undefined`, the whole editor is searched. Hand
 * selectors repeat in each row, so they need their row, or the first row would answer for all of
 * them.
 */
const findField = (selector: string, within = els.loginCardCharacterEditor) =>
  within?.querySelector<Field>(selector);

const readField = (selector: string, within?: HTMLElement): string =>
  findField(selector, within)?.value ?? '';

/**
 * The attribute counts from zero and the heading from one: an unnamed hand at place 0 is titled
 * `手札 1`. The button has no handler of its own; a listener on the list finds the row from the
 * click.
 */
function drawHandRow(texts: HandTexts, place: number): Markup {
  return html`<li data-login-card-hand-row data-login-card-hand-original-index="${place}">
    <header>
      <h4>${texts.name || `手札 ${place + 1}`}</h4>
      <button type="button" class="link error-text">删除</button>
    </header>
    <div class="form">${keysOf(HAND_FIELDS).map((key) => drawHandField(key, texts[key]))}</div>
  </li>`;
}

function drawHandField(key: keyof HandTexts, value: string): Markup {
  const [label, kind] = HAND_FIELDS[key];
  const control =
    kind === 'risk'
      ? html`<select data-login-card-hand="${key}">${drawRisks(value)}</select>`
      : html`<input type="${kind}" data-login-card-hand="${key}" value="${value}" />`;
  return html`<label class="field">${label}${control}</label>`;
}

function drawRisks(value: string): Markup[] {
  // A value outside `CARD_RISKS` is shown as `medium`, and is read back from the form as `medium`
  // too.
  const chosen = memberOf(CARD_RISKS, value) ?? 'medium';
  return CARD_RISKS.map(
    (risk) =>
      html`<option value="${risk}" ${risk === chosen && 'selected'}>${CARD_RISK_LABELS[risk]}</option>`,
  );
}
