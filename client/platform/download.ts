// Files that the page hands to the player.

/** Offers the text as a file. The link lives until the browser has surely taken it over. */
export function offerDownload(
  fileName: string,
  text: string,
  { type = 'application/json;charset=utf-8', releaseAfterMs = 0 } = {},
): void {
  const address = URL.createObjectURL(new Blob([text], { type }));
  const link = document.createElement('a');
  link.href = address;
  link.download = fileName;
  document.body.append(link);
  link.click();
  link.remove();
  setTimeout(() => URL.revokeObjectURL(address), releaseAfterMs);
}
