import type { WorkbenchEntry } from './record.ts'

export function personaLabel(persona: string): string {
  if (persona.toLowerCase() === 'quorvin') return 'Quorvin'
  return persona.charAt(0).toUpperCase() + persona.slice(1)
}

/**
 * Returns who has created the workbench entries, for headings such as "What Atlas Made". If several
 * personas have, this is "Quorvin".
 */
export function workbenchMakerLabel(
  entries: readonly WorkbenchEntry[],
  personaName: string,
): string {
  if (entries.length === 0) return personaName
  const [firstPersona, ...otherPersonas] = new Set(
    entries.map(({ creator_persona: persona }) => persona),
  )
  return firstPersona && otherPersonas.length === 0 ? personaLabel(firstPersona) : 'Quorvin'
}
