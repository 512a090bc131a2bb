import type { Guide, GuideDetails, GuideStep } from './guide';

function embeddedIn(step: GuideStep): string | undefined {
  return step.stepType === 'embedded_guide' ? step.embeddedGuideId : undefined;
}

/**
 * Reads a guide and all that it embeds, depth first and each once. What cannot be found is left out, the guide
 * itself included.
 */
export async function readWithEmbedded(
  id: string,
  read: (id: string) => Promise<Guide | null>,
): Promise<ReadonlyMap<string, Guide>> {
  const found = new Map<string, Guide>();
  const seen = new Set<string>();
  const visit = async (next: string) => {
    if (seen.has(next)) return;
    seen.add(next);
    const guide = await read(next);
    if (!guide) return;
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
 * How many steps each guide has, with those of the guides that it embeds. A guide that embeds itself, however
 * far down, counts nothing there; what it then has depends on which guide comes first.
 */
export function guideStepCounts(
  guides: readonly Pick<GuideDetails, 'id' | 'steps'>[],
): ReadonlyMap<string, number> {
  const byId = new Map(guides.map((guide) => [guide.id, guide]));
  const counts = new Map<string, number>();
  const count = (id: string, above: readonly string[]): number => {
    const known = counts.get(id);
    if (known !== undefined) return known;
    const guide = byId.get(id);
    if (!guide || above.includes(id)) return 0;
    const chain = [...above, id];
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
