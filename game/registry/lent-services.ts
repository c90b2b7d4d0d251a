// What a module needs from rooms above it. The wiring lends it by name; nothing stands in for what was not lent.

export interface LentServices<Services> {
  /** Fails with the name of what is missing. */
  need<Name extends keyof Services & string>(name: Name): Services[Name];
  /** What has been lent so far; the module's facade writes it. */
  readonly lent: Map<string, unknown>;
}

export function createLentServices<Services extends object>(namespace: string): LentServices<Services> {
  const lent = new Map<string, unknown>();
  return {
    lent,
    need(name) {
      const service = lent.get(name);
      if (!service) throw new Error(`${namespace}: missing dependency '${name}'`);
      return service as Services[typeof name];
    },
  };
}
