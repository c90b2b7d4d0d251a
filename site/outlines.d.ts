/**
 * Types the default export of `virtual:outlines`, a read-only record of outlines.
 */
declare module 'virtual:outlines' {
  // Imported within the type, since an import at the top would turn this declaration into an
  // augmentation.
  const outlines: Readonly<Record<string, import('../client/registries/stand-ins.ts').Outline>>;
  export default outlines;
}
