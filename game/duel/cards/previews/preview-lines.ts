// The lines of a card's explanation, each in its group: what it costs and gains, what it does in the fight, which
// states it brings, when it may be played, and what it risks.
const PREVIEW_GROUPS = ['resource', 'combat', 'status', 'condition', 'risk'] as const;
export type PreviewGroup = (typeof PREVIEW_GROUPS)[number];

/** An empty text is no line. */
export type PreviewLine = readonly [group: PreviewGroup, text: string];
