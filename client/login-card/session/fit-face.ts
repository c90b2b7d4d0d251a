// A tab has room for a card's face up to a size. A greater one would be gone after a reload, and the next save would
// write the card without it.
const ROOM = 2_400_000;
/** Each step aims a little below the room: how well a picture packs is known only afterwards. */
const MARGIN = 0.9;
const MOST_STEPS = 6;

/** The picture itself where there is room for it, else a smaller one. Fails for what is no picture. */
export async function fitFace(face: Uint8Array): Promise<Uint8Array> {
  if (face.length <= ROOM) return face;
  const picture = await createImageBitmap(new Blob([face.slice()], { type: 'image/png' }));
  try {
    let fitted = face;
    let scale = 1;
    for (let step = 0; step < MOST_STEPS && fitted.length > ROOM; step += 1) {
      scale *= Math.sqrt(ROOM / fitted.length) * MARGIN;
      fitted = await draw(picture, scale);
    }
    return fitted;
  } finally {
    picture.close();
  }
}

async function draw(picture: ImageBitmap, scale: number): Promise<Uint8Array> {
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(picture.width * scale));
  canvas.height = Math.max(1, Math.round(picture.height * scale));
  canvas.getContext('2d')?.drawImage(picture, 0, 0, canvas.width, canvas.height);
  const written = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'));
  if (!written) throw new Error('这张图片太大，无法作为卡面；请换一张小一些的 PNG。');
  return new Uint8Array(await written.arrayBuffer());
}
