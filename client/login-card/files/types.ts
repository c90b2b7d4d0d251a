// A card's file on its way out of the page, and what became of it.

export interface CardFile {
  bytes: Uint8Array;
  filename: string;
  type: string;
  ownerId: string;
  /** Where the phone's library keeps the card's earlier file; empty when it has none. */
  contentUri: string;
}

export interface CardStorageResult {
  /** False when the player cancelled or postponed the saving. */
  ok: boolean;
  cancelled?: true;
  mode: 'native-managed' | 'native-internal' | 'browser-share' | 'browser-download' | 'mobile-confirmation';
  filename: string;
  folderName?: string;
  relativePath?: string;
  contentUri?: string;
  overwritten?: boolean;
}
