// Bytes as text and back. A full card has megabytes, so the runtime's own coders do the work.

// Every browser and Node have these, though the language does not.
declare function btoa(binary: string): string;
declare function atob(base64: string): string;
declare const TextEncoder: new () => { encode(text: string): Uint8Array };
declare const TextDecoder: new () => { decode(bytes: Uint8Array): string };

/** As many arguments as any engine takes in one call. */
const SLICE = 8192;

export const encodeUtf8 = (text: string): Uint8Array => new TextEncoder().encode(text);
export const decodeUtf8 = (bytes: Uint8Array): string => new TextDecoder().decode(bytes);

export function bytesToBase64(bytes: Uint8Array): string {
  let binary = '';
  for (let at = 0; at < bytes.length; at += SLICE)
    binary += Reflect.apply(String.fromCharCode, null, bytes.subarray(at, at + SLICE));
  return btoa(binary);
}

/** Fails for a text that is no base64. */
export function base64ToBytes(base64: string): Uint8Array {
  const binary = atob(base64);
  const bytes = new Uint8Array(binary.length);
  for (let at = 0; at < bytes.length; at += 1) bytes[at] = binary.charCodeAt(at);
  return bytes;
}

export const bytesToDataUrl = (png: Uint8Array): string => `data:image/png;base64,${bytesToBase64(png)}`;

export function dataUrlToBytes(url: string): Uint8Array | null {
  const base64 = url.split(',')[1];
  return base64 ? base64ToBytes(base64) : null;
}

export function joinBytes(parts: readonly Uint8Array[]): Uint8Array {
  const joined = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let at = 0;
  for (const part of parts) {
    joined.set(part, at);
    at += part.length;
  }
  return joined;
}
