// Whole lives without a page.
import { connectLifeWheel } from '../../game/life-wheel/ports.ts';
import { liveLife, openDocuments } from '../lives/life.ts';
import { rateLine } from './measure.ts';

/**
 * Rates whole lives first without and then with audits, reconnecting the life wheel before each
 * measurement; the audits stay switched on afterwards.
 */
export function measureLives(): string[] {
  openDocuments();
  return [false, true].map((keepsAudits) => {
    connectLifeWheel({ keepsAudits });
    return rateLine(keepsAudits ? 'lives with the audit of every draw' : 'lives', liveLife);
  });
}
