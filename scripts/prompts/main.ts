// npm run prompts: writes the AI's documents for the site, after a line of a prompt has changed.
import { writeFileSync } from 'node:fs';
import { AI_DOCUMENTS } from './documents.ts';

for (const [name, document] of Object.entries(AI_DOCUMENTS))
  writeFileSync(`site/public/data/${name}`, `${JSON.stringify(document, null, 2)}\n`);
