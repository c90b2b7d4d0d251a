// Who acts: in a battle, at a rest, or in the night at all.
import { ask } from '../night.ts';
import { initializeMemberResources } from '../run/members.ts';
import type { ReadyMember, VelinPartyMember } from '../types.ts';

interface MemberQuestion {
  title: string;
  /** What the choice puts at stake. */
  warning?: string;
  forcedId?: string;
  /** A second line about a member. */
  describe?(member: ReadyMember): string;
}

/** A member whom the story names is not asked for. Null when nobody can, or the player chose nobody. */
export async function chooseMember(
  members: readonly VelinPartyMember[],
  { title, warning, forcedId = '', describe }: MemberQuestion,
): Promise<ReadyMember | null> {
  const available = members
    .filter(({ id, present }) => present && (!forcedId || id === forcedId))
    .map((member) => initializeMemberResources(member));
  if (available.length === 0 || (forcedId && available.length === 1)) return available[0] ?? null;

  const answer = await ask({
    kind: 'member',
    title,
    paragraphs: warning ? [warning] : [],
    choices: available.map((member) => ({
      id: member.id,
      label: member.name,
      subtitle: tellPools(member),
      ...(describe && { description: describe(member) }),
    })),
    actions: [],
    closable: true,
  });
  return available.find(({ id }) => id === answer) ?? null;
}

function tellPools({ currentHp, maxHp, currentCe, maxCe }: ReadyMember): string {
  const pool = (held: number, most: number) => `${Math.round(held)} / ${Math.round(most)}`;
  return `体势 ${pool(currentHp, maxHp)} · CE ${pool(currentCe, maxCe)}`;
}
