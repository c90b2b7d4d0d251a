// The page's elements by name, each looked up at its first use and then kept. What the page lacks is absent:
// whoever uses an element copes without it.

interface Kinds {
  /**
   * Only a real button element passes. An input of type button does not match the selector of this
   * kind and would count as absent.
   */
  button: HTMLButtonElement;
  /** Checkboxes, radio buttons and file choosers. */
  input: HTMLInputElement;
  /**
   * Narrower than 'field', which also takes a select but promises no more than what all three form
   * elements share. Use this kind where the code needs the options.
   */
  select: HTMLSelectElement;
  /** Whatever holds a value that the player writes or chooses. */
  field: HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;
  /**
   * For code that calls showModal or close; a div that is merely styled as a dialog does not pass.
   */
  dialog: HTMLDialogElement;
  /**
   * For code that reads or sets the open state, which other elements do not have.
   */
  details: HTMLDetailsElement;
  /**
   * The selector for this kind is '*', so whatever carries the id is accepted. Choose it where
   * only text, classes, children or events matter, and a narrower kind where a value or the
   * disabled state is used.
   */
  element: HTMLElement;
}

/**
 * The running side of the types above, which are gone once the program runs. The record type
 * demands a selector for each kind, so a new kind without one does not compile. That a selector
 * really fits its element type is not checked by the compiler: the two must be changed together.
 */
const selectors: Readonly<Record<keyof Kinds, string>> = {
  button: 'button',
  input: 'input',
  select: 'select',
  field: 'input, select, textarea',
  dialog: 'dialog',
  details: 'details',
  element: '*',
};

/** Elements by their id. */
const single = {
  // The login card's manager and its editor
  loginCardManagerFileInput: 'input',
  loginCardFaceInput: 'input',
  loginCardNicknameInput: 'input',
  loginCardExportBtn: 'button',
  loginCardSelectAllBtn: 'button',
  loginCardDeleteSelectedBtn: 'button',
  loginCardApplyJsonBtn: 'button',
  loginCardRefreshJsonBtn: 'button',
  loginCardSaveCharacterBtn: 'button',
  loginCardCancelCharacterEditBtn: 'button',
  loginCardEditJson: 'field',
  loginCardManager: 'element',
  loginCardStoredCount: 'element',
  loginCardVelinActivity: 'element',
  loginCardCharacterList: 'element',
  loginCardCharacterEditor: 'element',
  loginCardCharacterEditorTitle: 'element',
  loginCardCharacterEditorStatus: 'element',
  loginCardHandEditorList: 'element',
  // Run controls of the wheel page
  restartBtn: 'button',
  debugToggle: 'input',
  aiSettingsDebugToggle: 'input',
  aiSettingsDebugStatus: 'element',
  strengthDistributionModeStatus: 'element',
  aiFreeToggle: 'input',
  modeHint: 'element',
  feedbackContactBtn: 'button',
  drawBtn: 'button',
  runAllBtn: 'button',
  nextBtn: 'button',
  competitionAutoGradeBtn: 'button',
  competitionStoreGradeBtn: 'button',
  competitionAbandonBtn: 'button',
  competitionDrawQuotaLabel: 'element',
  currentTitle: 'element',
  currentWhy: 'element',
  stageBadge: 'element',
  stepCounter: 'element',
  wheelArea: 'element',
  // Wheel debug tools
  debugForcePanel: 'element',
  debugForcedOptionSelect: 'select',
  debugForcedOptionHint: 'element',
  debugEntryPanel: 'element',
  debugEntrySelect: 'select',
  debugEntryText: 'field',
  debugEntryWeight: 'field',
  debugEntryAddBtn: 'button',
  debugEntrySaveBtn: 'button',
  debugEntryDeleteBtn: 'button',
  debugEntryStatus: 'element',
  // Wheel settings
  wheelSettingsResetBtn: 'button',
  // Run views and exports
  stateList: 'element',
  strengthSummary: 'element',
  usageStats: 'element',
  flowTree: 'element',
  flowGraph: 'element',
  wheelLibrary: 'element',
  librarySummary: 'element',
  resultLog: 'element',
  downloadMdBtn: 'button',
  combatExportBtn: 'button',
  exportBtn: 'button',
  exportBox: 'field',
  // Creator template
  templateName: 'field',
  templateAttributeCount: 'field',
  templateGradeCount: 'field',
  templateEventCount: 'field',
  templateDeathRate: 'field',
  templateFactionMode: 'field',
  templateHiddenWeightMode: 'field',
  templateFinalEvaluation: 'field',
  generateTemplateBtn: 'button',
  templatePreview: 'element',
  // AI settings panel
  globalSettingsBtn: 'button',
  globalSettingsPanel: 'element',
  globalSettingsCloseBtn: 'button',
  globalSettingsStatus: 'element',
  aiProviderMode: 'field',
  aiProviderIdInput: 'field',
  aiBaseUrlInput: 'field',
  aiPathInput: 'field',
  aiByokKeyInput: 'field',
  aiByokRevealToggle: 'button',
  aiByokPersistLocal: 'input',
  aiAdminPasswordInput: 'field',
  aiAdminLoginBtn: 'button',
  aiAdminStatus: 'element',
  aiModelInput: 'field',
  aiOutputTokenInput: 'field',
  aiProviderWarning: 'element',
  aiPromptEstimate: 'element',
  aiCostNotice: 'element',
  aiFallbackStatus: 'element',
  clearAiKeyBtn: 'button',
  clearAiAllSettingsBtn: 'button',
  resetAiDefaultSettingsBtn: 'button',
  testAiProviderBtn: 'button',
  aiSettingsAnswer: 'element',
  // AI life story and diagnostics
  aiNarrativeKind: 'field',
  generateAiNarrativeBtn: 'button',
  aiNarrativeStatus: 'element',
  aiNarrativeOutput: 'element',
  aiDiagnosticsList: 'element',
  aiDiagnosticsStatus: 'element',
  copyAiDiagnosticBtn: 'button',
  clearAiDiagnosticsBtn: 'button',
  // Duel setup
  duelLeftSelect: 'select',
  duelRightSelect: 'select',
  duelCpuDifficultySelect: 'select',
  duelCpuComputeModeSelect: 'select',
  duelSwapBtn: 'button',
  duelStartBtn: 'button',
  // Boss gauntlet setup and leaderboard
  karveltBattleModeSelect: 'select',
  karveltAutoFillBtn: 'button',
  karveltStartBtn: 'button',
  karveltStatus: 'element',
  karveltPanel: 'element',
  karveltModeNote: 'element',
  karveltSummary: 'element',
  karveltCards: 'element',
  karveltLeaderboardDetails: 'element',
  karveltLeaderboardRefreshBtn: 'button',
  karveltLeaderboardSeasonSelect: 'select',
  karveltLeaderboardMessageInput: 'field',
  karveltLeaderboardStatus: 'element',
  karveltLeaderboardList: 'element',
  // Custom character basics
  duelCustomName: 'field',
  duelCustomGrade: 'field',
  duelCustomTechniquePower: 'field',
  duelCustomStage: 'field',
  duelCustomCombatScore: 'field',
  duelCustomCombatUnit: 'field',
  // AI assist and AI designer
  duelAiAssistToggle: 'input',
  duelAiDescription: 'field',
  duelAiAnalyzeBtn: 'button',
  duelAiStatus: 'element',
  duelAiProgress: 'element',
  duelAiProgressBar: 'element',
  duelAiOutput: 'element',
  duelAiDesignerOpenBtn: 'button',
  duelAiDesignerDialog: 'dialog',
  duelAiDesignerCloseBtn: 'button',
  duelAiCandidatePreview: 'element',
  duelAiCandidateApplyBtn: 'button',
  duelManualDataInput: 'field',
  duelManualDataApplyBtn: 'button',
  duelManualDataStatus: 'element',
  // Authoring mode and definition library
  duelCustomTechniqueTags: 'select',
  duelCustomDomainTags: 'select',
  duelCustomAdvancedTags: 'select',
  duelCustomResourceTags: 'select',
  duelApplyLibraryBtn: 'button',
  duelLibraryStatus: 'element',
  // Custom character text fields
  duelCustomTechnique: 'field',
  duelCustomDomain: 'field',
  duelCustomTools: 'field',
  duelCustomTraits: 'field',
  duelCustomMechanisms: 'select',
  duelCustomToolTags: 'select',
  duelCustomResource: 'field',
  duelCustomNotes: 'field',
  // Imports and workbench
  duelImportCode: 'field',
  duelImportCodeBtn: 'button',
  duelImportStatus: 'element',
  customCharacterInterface: 'element',
  duelCustomAccessStatus: 'element',
  duelWorkbenchImportCurrentBtn: 'button',
  duelWorkbenchImportFileBtn: 'button',
  duelCustomExportBtn: 'button',
  duelWheelImportData: 'field',
  duelWheelImportFile: 'input',
  duelWheelImportBtn: 'button',
  duelWheelImportCurrentBtn: 'button',
  duelWheelImportStatus: 'element',
  // Custom hand card form
  duelCustomHandEditor: 'element',
  duelCustomHandBudget: 'element',
  duelCustomHandName: 'field',
  duelCustomHandType: 'field',
  duelCustomHandRisk: 'field',
  duelCustomHandApCost: 'field',
  duelCustomHandCeCost: 'field',
  duelCustomHandDamage: 'field',
  duelCustomHandBlock: 'field',
  duelCustomHandStability: 'field',
  duelCustomHandDomainLoad: 'field',
  duelCustomHandSummary: 'field',
  duelCustomHandTags: 'field',
  duelCustomHandScope: 'field',
  duelCustomHandDamageType: 'field',
  duelCustomHandPenetration: 'field',
  duelCustomHandScaleCePool: 'field',
  duelCustomHandScaleControl: 'field',
  duelCustomHandScalePhysical: 'field',
  duelCustomHandScaleTechnique: 'field',
  // Atomic effect form
  duelCustomEffectTool: 'field',
  duelCustomEffectTiming: 'field',
  duelCustomEffectTarget: 'field',
  duelCustomEffectFields: 'element',
  duelCustomEffectConditionSource: 'field',
  duelCustomEffectConditionOperator: 'field',
  duelCustomEffectConditionThreshold: 'field',
  duelCustomEffectConditionSource2: 'field',
  duelCustomEffectConditionOperator2: 'field',
  duelCustomEffectConditionThreshold2: 'field',
  duelCustomEffectAddBtn: 'button',
  duelCustomEffectList: 'element',
  // Effect text and one-line effect syntax
  duelCustomEffectNaturalText: 'field',
  duelCustomEffectNormalizeBtn: 'button',
  duelCustomEffectNormalizeStatus: 'element',
  duelCustomEffectSemanticReview: 'element',
  duelCustomEffectSemanticGroups: 'element',
  duelCustomEffectDsl: 'field',
  duelCustomEffectDslImportBtn: 'button',
  duelCustomEffectDslPreview: 'element',
  // Pending hand and character lists
  duelCustomHandAddBtn: 'button',
  duelCustomHandClearBtn: 'button',
  duelCustomHandStatus: 'element',
  duelCustomHandList: 'element',
  duelCustomAddBtn: 'button',
  duelCustomClearBtn: 'button',
  duelCustomList: 'element',
  duelCustomCount: 'element',
  duelCustomBudget: 'element',
  duelCustomRoster: 'element',
  duelCustomFightBtn: 'button',
  // Hand encyclopedia
  customHandEncyclopedia: 'details',
  customHandEncyclopediaToggle: 'button',
  customHandEncyclopediaFloatBtn: 'button',
  customHandEncyclopediaArticles: 'element',
  // Special terms
  duelSpecialTermName: 'field',
  duelSpecialTermRounds: 'field',
  duelSpecialTermDefinition: 'field',
  duelSpecialTermAddBtn: 'button',
  duelSpecialTermClearBtn: 'button',
  duelSpecialTermList: 'element',
  duelSpecialTermCount: 'element',
  // Duel look settings
  duelUiThemeSelect: 'select',
  duelCardSkinSelect: 'select',
  duelCompactCardToggle: 'input',
  duelLiteModeToggle: 'input',
  duelLiteModeGlobalToggle: 'input',
  duelSkinImportFile: 'input',
  duelSkinDownloadSpecBtn: 'button',
  duelVisualResetBtn: 'button',
  duelVisualSettingsStatus: 'element',
  // Duel debug overrides
  duelDebugLeftScore: 'field',
  duelDebugLeftUnit: 'field',
  duelDebugLeftRate: 'field',
  duelDebugRightScore: 'field',
  duelDebugRightUnit: 'field',
  duelDebugRightRate: 'field',
  duelDebugClearBtn: 'button',
  duelDebugStatus: 'element',
  // Duel view containers
  duelPages: 'element',
  duelSummary: 'element',
  duelBattle: 'element',
  duelCards: 'element',
  duelModeStatus: 'element',
  // The night
  velinPanel: 'element',
  velinNoRunSurface: 'element',
  velinRunSurface: 'element',
  velinAccessStatus: 'element',
  velinTime: 'element',
  velinCrisis: 'element',
  velinCrisisEffect: 'element',
  velinRunScore: 'element',
  velinEntryBonus: 'element',
  velinRouteStrip: 'element',
  velinRouteCode: 'element',
  velinRouteTitle: 'element',
  velinRouteObjective: 'element',
  velinRouteRelation: 'element',
  velinRouteProgressText: 'element',
  velinRouteProgressBar: 'element',
  velinMissionMessage: 'element',
  velinPartyPanel: 'element',
  velinPartyList: 'element',
  velinBranchOverview: 'element',
  velinEventTreeViewport: 'element',
  velinEventTree: 'element',
  velinBestLeaderboard: 'element',
  velinCumulativeLeaderboard: 'element',
  velinLeaderboardStatus: 'element',
  velinModal: 'element',
  velinModalTitle: 'element',
  velinModalBody: 'element',
  velinModalActions: 'element',
  velinCinematic: 'element',
  velinCinematicText: 'element',
  velinEnterBtn: 'button',
  velinAbandonBtn: 'button',
  velinRouteShiftBtn: 'button',
  velinLeaderboardRefreshBtn: 'button',
  velinModalCloseBtn: 'button',
  velinCinematicSkip: 'button',
  velinCinematicContinue: 'button',
  velinFirstStarNode: 'button',
  // Update notice
  v224UpdateModal: 'element',
  v224UpdateModalClose: 'button',
} as const satisfies Record<string, keyof Kinds>;

/** Keys that stand for every element that matches. */
const lists = {
  tabs: ['.tab', 'element'],
  panels: ['.tab-panel', 'element'],
  playModeInputs: ['[name="playMode"]', 'input'],
  strengthDistributionModeInputs: ['[name="strengthDistributionMode"]', 'input'],
  wheelSettingInputs: ['[data-wheel-setting]', 'input'],
  velinPaneTabs: ['.velin-mobile-view-switch [data-velin-mobile-pane]', 'button'],
  karveltLeaderboardTabs: ['[data-karvelt-leaderboard-tab]', 'button'],
  karveltRosterSelects: ['[data-karvelt-roster-select]', 'select'],
  duelAiDesignerCloseButtons: ['[data-duel-ai-designer-close]', 'element'],
  duelCustomModeInputs: ['[name="duelCustomMode"]', 'input'],
  duelCustomModePanels: ['[data-duel-custom-mode-panel]', 'element'],
  customCharacterEntryButtons: ['[data-custom-character-entry]', 'element'],
  customEffectSyntaxExampleButtons: ['[data-custom-effect-syntax-example]', 'element'],
  duelWorkbenchScrollButtons: ['[data-duel-workbench-scroll]', 'element'],
  duelCustomRankSelects: ['[data-duel-custom-rank]', 'select'],
} as const satisfies Record<string, readonly [selector: string, kind: keyof Kinds]>;

/**
 * Because the table is declared as const, this type keeps each kind as its exact word, 'button'
 * and not just string. The mapping below needs that to find the element type.
 */
type Single = typeof single;
/**
 * Here each entry stays an exact pair, so index 1 of its type is the kind and not a union of
 * selector and kind.
 */
type Lists = typeof lists;

/**
 * Turns the table into types. For drawBtn the table says 'button', and Kinds maps that to
 * HTMLButtonElement. The property is optional, so under strict checks a user has to allow for
 * undefined, and a name that is not in the table does not compile. A new element therefore needs
 * only its line in the table.
 */
export type PageElements = { readonly [Key in keyof Single]?: Kinds[Single[Key]] } & {
  /**
   * Lists are not optional: with no match they are empty arrays, and a loop over them needs no
   * check. velinPaneTabs has 'button' at index 1 and so becomes a readonly array of
   * HTMLButtonElement.
   */
  readonly [Key in keyof Lists]: readonly Kinds[Lists[Key][1]][];
} & { readonly topbar?: HTMLElement };

/**
 * Starts empty, and the calls below give it its properties while the module loads. The cast is
 * needed because the compiler does not follow properties that are defined one by one at run time.
 */
export const els = {} as PageElements;

// Only getters are set up here; the document is not searched yet. The module can thus be loaded
// before the page is complete, as long as nobody reads a name before its element is there.
for (const [id, kind] of Object.entries(single)) lookUpOnce(id, () => findById(id, kind));
// The spread turns the node list into a true array, in document order, which can be filtered. An
// element of the wrong kind is left out on its own and the rest of the list stays: among matches
// for playModeInputs, a select with that name would be dropped and the inputs kept. The list is
// fixed at its first use, so elements added later do not join it.
for (const [key, [selector, kind]] of Object.entries(lists))
  lookUpOnce(key, () =>
    [...document.querySelectorAll(selector)].filter((element) => element.matches(selectors[kind])),
  );
// Found by its class, so it has no line in the table of ids and its kind is not tested. The first
// match counts. A missing one comes back as null and is turned into undefined, which is what the
// optional property promises.
lookUpOnce('topbar', () => document.querySelector('.topbar') ?? undefined);

/** An element of another kind than the table says would break its users; it counts as absent. */
function findById(id: string, kind: keyof Kinds): Element | undefined {
  // The key in the table is the id itself, letter for letter. Renaming an id in the page without
  // renaming it here makes the element absent, with no error at this point.
  const element = document.getElementById(id);
  // Both failures end alike: a missing element gives undefined through the optional call, and a
  // wrong one through the last branch. If the id drawBtn sat on a div, the div would not match
  // 'button', and users of drawBtn would act as if the page had none.
  return element?.matches(selectors[kind]) ? element : undefined;
}

/**
 * Puts a getter on els that replaces itself with its result. The first read of a name pays for the
 * search; later reads find a plain property.
 */
function lookUpOnce(key: string, find: () => unknown): void {
  // It has to be configurable, since the getter redefines this very property when it is first
  // read; otherwise that step would throw a TypeError. Being enumerable, the names show up when
  // els is listed, but reading the values that way, as a spread does, sets off all the searches
  // still open.
  Object.defineProperty(els, key, {
    configurable: true,
    enumerable: true,
    // There is no setter, so assigning to a name on els throws in module code. Elements come from
    // the page alone.
    get() {
      // Runs before anything is stored. Should the search throw, the getter stays in place and the
      // next read tries again.
      const value = find();
      // The result is kept whatever it is, undefined included. An element that is missing at the
      // first read stays absent even if it is added later, and one that is replaced in the page
      // under the same id is still answered with the old node. Code that builds such elements has
      // to do so before the first read. The new property is not writable, so the kept value cannot
      // be overwritten by assignment.
      Object.defineProperty(els, key, { value, enumerable: true });
      // Serves the read that set off the search; the property defined above answers the ones after
      // it.
      return value;
    },
  });
}
