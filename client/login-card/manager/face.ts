// The card's face is painted onto a canvas: the file holds the token, and must not become an image's address.
import { faceOf } from '../../../game/login-card/png.ts';

let painted: Uint8Array | null = null;

export async function paintFace(card: Uint8Array | null): Promise<void> {
  const canvas = document.querySelector<HTMLCanvasElement>('canvas#loginCardFace');
  if (!canvas || card === painted) return;
  painted = card;
  const picture = card && (await decode(card).catch(() => null));
  if (card === painted) {
    const pen = canvas.getContext('2d');
    pen?.clearRect(0, 0, canvas.width, canvas.height);
    if (picture) pen?.drawImage(picture, ...cover(canvas, picture));
  }
  picture?.close();
}

async function decode(card: Uint8Array): Promise<ImageBitmap> {
  return createImageBitmap(new Blob([faceOf(card).slice()], { type: 'image/png' }));
}

/** Where the picture must lie to fill the frame without being distorted. */
function cover(frame: HTMLCanvasElement, picture: ImageBitmap): [number, number, number, number] {
  const scale = Math.max(frame.width / picture.width, frame.height / picture.height);
  const [width, height] = [picture.width * scale, picture.height * scale];
  return [(frame.width - width) / 2, (frame.height - height) / 2, width, height];
}
