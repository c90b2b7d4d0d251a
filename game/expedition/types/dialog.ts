// A question to the player, as a record. The page draws it; a scripted player just answers it.

/** What is being asked. The page dresses a dialog by it, and a scripted player knows which part of its plan holds. */
export type DialogKind =
  | 'notice'
  | 'story'
  | 'confirm'
  | 'member'
  | 'lane'
  | 'shift'
  | 'branch'
  | 'stageRest'
  | 'growth'
  | 'boon'
  | 'tutorial'
  | 'briefing'
  | 'buff'
  | 'reaction'
  | 'ending';

/** No text in it is markup. */
export interface VelinDialog {
  kind: DialogKind;
  title: string;
  /** A short line above the text: an hour and a place, a stage and its danger. */
  eyebrow?: string;
  paragraphs: readonly DialogText[];
  /** Short labelled statements under the paragraphs. */
  notes?: readonly DialogNote[];
  choices?: readonly DialogChoice[];
  /** Small print under the choices. */
  hint?: string;
  /** Where there are none, the choices themselves are the buttons. */
  actions: readonly DialogAction[];
  /** Whether it may be left without an answer. */
  closable: boolean;
}

/** A paragraph, or its pieces where some of them stand out. */
export type DialogText = string | readonly (string | { strong: string })[];

export interface DialogNote {
  label: string;
  /** A list is shown as a list. */
  text: string | readonly string[];
}

/** The card that describes the action with the same id. */
export interface DialogChoice {
  id: string;
  label: string;
  /** Its head: "现场指令", "风险：稳定". */
  tags?: readonly string[];
  subtitle?: string;
  description?: string;
  /** Its foot: "2 个随机节点", "终点 撤离通道". */
  facts?: readonly string[];
  /** A lane's stops, which its first fact counts. */
  stops?: readonly ('plain' | 'clue')[];
  /** The colour of a branch. */
  tone?: string;
  recommended?: boolean;
}

export interface DialogAction {
  id: string;
  label: string;
  primary?: boolean;
  disabled?: boolean;
  /** Why it is disabled. */
  hint?: string;
}
