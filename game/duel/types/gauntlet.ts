// The five challengers and the boss with two lives.

export interface KarveltGauntlet {}
