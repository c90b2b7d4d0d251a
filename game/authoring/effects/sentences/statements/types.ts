// What a clause can state, and whom it names.
import type { AtomicTarget } from '../../../../duel/atomic-effects/tools.ts';
import type { Resource } from '../words.ts';

/** Whom the words before the verb name. */
export interface Persons {
  /** 敌方失去…, 使敌方失去… */
  subject?: AtomicTarget;
  /** 对敌方…, 给敌方… */
  receiver?: AtomicTarget;
  /** The subject is made to do it: 使敌方…, 让自己… */
  isCaused?: boolean;
  /** The subject of the clause before. Whoever it is goes on losing, but need not be who gains next. */
  topic?: AtomicTarget;
  isEveryRound?: boolean;
}

export type Statement =
  /** A status that is only said to come over somebody, as in 使敌方虚弱, must also say what it changes. */
  | { is: 'status'; label: string; target: AtomicTarget | undefined; rounds: number; needsFigures?: boolean }
  | { is: 'counter'; label: string; target: AtomicTarget; amount: number; max?: number }
  | { is: 'spend'; label: string; amount: number }
  | { is: 'clear'; label: string; isPrice: boolean }
  | { is: 'cure'; label: string; target: AtomicTarget }
  | ResourceChange
  /** One loses what the other gains. */
  | { is: 'drain'; resource: 'hp' | 'ce'; amount: number }
  | { is: 'hpCost'; amount: number; ratio: number }
  | { is: 'printed'; figure: 'damage' | 'ce'; amount: number; isForAll?: boolean }
  | { is: 'blow'; multiplier?: number; flat?: number; penetrationRatio?: number }
  /** The card strikes, as it does anyway. */
  | { is: 'strike' }
  /** The blow meets all enemies. */
  | { is: 'sweep' }
  /** The card is played without others. */
  | { is: 'alone' }
  | { is: 'range'; range: 'close' | 'medium' | 'far' }
  /** Each layer of the counter adds to the blow; without a label it is the one just spoken of. */
  | { is: 'perLayer'; label: string | undefined; share: number; flat: number }
  /** Each layer on its holder changes a figure of his for as long as he has it. */
  | ({ is: 'layered'; label: string | undefined; holder: AtomicTarget | undefined } & FigureChange)
  | ({ is: 'modifier' } & FigureChange)
  | ({ is: 'summon'; label: string } & Partial<Record<SummonFigure, number>>)
  | { is: 'gate'; isOpen: boolean }
  // These say more about the statement before them.
  | { is: 'also'; resource: 'hp' | 'ce'; amount: number }
  | { is: 'rounds'; rounds: number }
  | { is: 'cap'; max: number; label?: string }
  | { is: 'summoned'; figure: SummonFigure; amount: number };

export interface ResourceChange {
  is: 'resource';
  resource: Resource;
  target: AtomicTarget;
  amount: number;
  basis?: 'max' | 'current';
  ratio?: number;
}

interface FigureChange {
  figure: ModifiedFigure;
  change: number;
  target: AtomicTarget | undefined;
  /** 这张牌的伤害 */
  isOfCard?: boolean;
}

export type SummonFigure = 'maxHp' | 'attack' | 'defense';
export type ModifiedFigure = 'incoming' | 'outgoing' | 'blow' | 'hit' | 'evasion';
