// What playing one card did.

export interface DuelActionResult {}
