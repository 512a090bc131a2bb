import type { Guide, GuideDetails, GuideStep } from '../guide';

/** The id of the guide that a step embeds. */
export function embeddedIn(step: GuideStep): string | undefined {
  return step.stepType === 'embedded_guide' ? step.embeddedGuideId : undefined;
}

/**
 * Reads a guide and everything it embeds, depth first and once each. Missing guides are skipped,
 * including the root. So are those of other accounts on this computer: an imported guide can name any id.
 */
export async function readWithEmbedded(
  id: string,
  read: (id: string) => Promise<Guide | null>,
): Promise<ReadonlyMap<string, Guide>> {
  const found = new Map<string, Guide>();
  const seen = new Set<string>();
  let owner: string | undefined;
  const visit = async (next: string) => {
    if (seen.has(next)) return;
    seen.add(next);
    const guide = await read(next);
    if (!guide) return;
    owner ??= guide.userId;
    if (guide.userId !== owner) return;
    found.set(next, guide);
    for (const step of guide.steps) {
      const embedded = embeddedIn(step);
      if (embedded) await visit(embedded);
    }
  };
  await visit(id);
  return found;
}

/**
 * Returns each guide's step count, including embedded guides. A cyclic embed counts as zero, so the
 * counts within a cycle depend on the order of `guides`.
 */
export function guideStepCounts(
  guides: readonly Pick<GuideDetails, 'id' | 'steps'>[],
): ReadonlyMap<string, number> {
  const byId = new Map(guides.map((guide) => [guide.id, guide]));
  const counts = new Map<string, number>();
  const count = (id: string, ancestors: readonly string[]): number => {
    const cached = counts.get(id);
    if (cached !== undefined) return cached;
    const guide = byId.get(id);
    if (!guide || ancestors.includes(id)) return 0;
    const chain = [...ancestors, id];
    let steps = 0;
    for (const step of guide.steps) {
      const embedded = embeddedIn(step);
      steps += embedded ? count(embedded, chain) : 1;
    }
    counts.set(id, steps);
    return steps;
  };
  for (const guide of guides) count(guide.id, []);
  return counts;
}
