// Files that the page hands to the player.

/** Offers the text as a file. */
export function offerDownload(
  fileName: string,
  text: string,
  { type = 'application/json;charset=utf-8' } = {},
): void {
  offerFile(fileName, new Blob([text], { type }));
}

/** The file's address is given up at once, unless its caller grants a slow browser some time to take it over. */
export function offerFile(fileName: string, file: Blob, { releaseAfterMs = 0, inNewTab = false } = {}): void {
  const address = URL.createObjectURL(file);
  const link = document.createElement('a');
  link.href = address;
  link.download = fileName;
  link.rel = 'noopener';
  if (inNewTab) link.target = '_blank';
  document.body.append(link);
  link.click();
  link.remove();
  setTimeout(() => URL.revokeObjectURL(address), releaseAfterMs);
}
