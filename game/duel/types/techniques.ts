// What the technique families keep on a battle, mark on a card and file in a result.

export interface TechniqueFields {}
