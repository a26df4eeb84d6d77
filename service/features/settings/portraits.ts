/*
 * Draws flat, square portraits as SVG markup from a few colors per id. A listed persona that has a
 * look gets a face, a bot id gets a robot, and any other id gets null. The two drawing helpers
 * return only the inner shapes; the exported function wraps them in the 96 by 96 view box that
 * their coordinates assume.
 */
import { PERSONAS } from '../../../src/settings/personas/personas.ts'

interface Look {
  skin: string
  hair: string
  shirt: string
  /** Whether the hair in the portrait reaches below the ears. */
  isLong?: boolean
}

/**
 * Keyed by persona id. A persona without an entry here gets no portrait.
 */
const LOOKS: Readonly<Record<string, Look>> = {
  quorvin: { skin: '#f1c7a3', hair: '#3a2f4f', shirt: '#f57f32' },
  veyla: { skin: '#d99f77', hair: '#2b1a14', shirt: '#3d8f86', isLong: true },
  tarsen: { skin: '#e8bd98', hair: '#8b8f98', shirt: '#25304a' },
  quenna: { skin: '#8d5a3c', hair: '#1d1412', shirt: '#c9472f', isLong: true },
  dorvan: { skin: '#c98d63', hair: '#4a3422', shirt: '#8a6a2e' },
  brannoc: { skin: '#f3cfb3', hair: '#b5622a', shirt: '#4a7a42' },
  ilvy: { skin: '#a56a45', hair: '#5c5560', shirt: '#b65f8b', isLong: true },
  soraine: { skin: '#edc3a0', hair: '#7a4c2a', shirt: '#6f7fc0', isLong: true },
}

const BOTS: Readonly<Record<string, string>> = {
  'boy-bot': '#4a7fd0',
  'girl-bot': '#c9609a',
  'neutral-bot': '#5f9a86',
}

/** Returns the portrait of an assistant's persona, or null for an unknown persona. */
export function drawPersonaPortrait(personaId: string): string | null {
  const look = PERSONAS.some((persona) => persona.id === personaId) ? LOOKS[personaId] : undefined
  // Bot ids aren't checked against PERSONAS, so the own-property check guards this lookup. Without
  // it, "toString" would yield an inherited function, which is truthy and would end up as a fill
  // color.
  const bot = Object.hasOwn(BOTS, personaId) ? BOTS[personaId] : undefined
  let drawn: string | null = null
  if (look) drawn = drawFace(look)
  else if (bot) drawn = drawRobot(bot)
  return (
    drawn &&
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96" width="96" height="96">${drawn}</svg>`
  )
}

/**
 * SVG paints in document order, so the order of the shapes matters. Long hair comes before the
 * shirt and the face; placed last, it would cover the face.
 */
const drawFace = ({ skin, hair, shirt, isLong }: Look) => `
<rect width="96" height="96" fill="${shirt}" opacity=".35"/>
${isLong ? `<path d="M22 44a26 26 0 0 1 52 0v26H22z" fill="${hair}"/>` : ''}
<path d="M14 96c2-20 16-26 34-26s32 6 34 26z" fill="${shirt}"/>
<rect x="40" y="56" width="16" height="20" rx="8" fill="${skin}"/>
<ellipse cx="48" cy="44" rx="19" ry="22" fill="${skin}"/>
<path d="M28 42c-2-16 8-24 20-24s22 8 20 24c-4-8-9-12-20-12s-16 4-20 12z" fill="${hair}"/>
<circle cx="41" cy="45" r="2.2" fill="#222"/><circle cx="55" cy="45" r="2.2" fill="#222"/>
<path d="M41 54q7 6 14 0" fill="none" stroke="#7a3b2e" stroke-width="2.2" stroke-linecap="round"/>`

const drawRobot = (color: string) => `
<rect width="96" height="96" fill="${color}" opacity=".3"/>
<path d="M48 14v12" stroke="${color}" stroke-width="4"/><circle cx="48" cy="13" r="5" fill="${color}"/>
<rect x="20" y="26" width="56" height="44" rx="14" fill="${color}"/>
<rect x="28" y="36" width="40" height="20" rx="10" fill="#16202c"/>
<circle cx="39" cy="46" r="4" fill="#8ff0e0"/><circle cx="57" cy="46" r="4" fill="#8ff0e0"/>
<rect x="30" y="76" width="36" height="20" rx="8" fill="${color}"/>`
