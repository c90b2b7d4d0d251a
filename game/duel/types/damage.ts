// A blow on its way: whom it meets, whether it is evaded, and what is left of it.

export interface DamageFields {}
