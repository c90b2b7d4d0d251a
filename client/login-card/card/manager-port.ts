// The card manager arrives with the application, long after the gate. It connects itself here.

export const cardManager = {
  editLoginCardCharacterPanel: (_characterId: string): void => {},
};
