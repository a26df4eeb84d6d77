/** Values of the form "Help me describe my images". */
export interface ImageStyle {
  look: string
  feeling: string
  colours: string
  variety: 'strong' | 'consistent'
  lettering: 'none' | 'title'
  avoid: string
}

/** The kind of content that the images are for. */
export type ImagePurpose = 'post' | 'event'

/** Returns instructions for an image model, as one paragraph that the user can edit. */
export function buildImageStyleInstructions(
  style: ImageStyle,
  purpose: ImagePurpose = 'event',
): string {
  const feeling = style.feeling.trim()
  const colours = style.colours.trim()
  const avoid = style.avoid.trim()
  const noun = purpose === 'post' ? 'article' : 'event'
  return [
    `${style.look}.`,
    feeling && `Mood: ${feeling}.`,
    colours
      ? `Palette: ${colours}; keep brand colors consistent.`
      : 'Use Brand Kit colors when available.',
    `Choose the subject from each ${noun}. For food, feature the named dish; for music, use instruments or abstract stage lighting. Never invent real performers, staff or venue details.`,
    VARIETY[style.variety],
    LETTERING[style.lettering],
    'Use references as inspiration, not exact copies.',
    avoid && `Avoid: ${avoid}.`,
  ]
    .filter(Boolean)
    .join(' ')
}

const VARIETY = {
  strong:
    'Vary composition, viewpoint, focal subject and background across dates. Avoid repeating a flyer template or copying reference layouts.',
  consistent:
    'Keep a consistent brand style while varying the subject, viewpoint and composition for each date.',
}

const LETTERING = {
  none: 'No lettering, dates or prices in the artwork.',
  title:
    'Poster lettering: exact supplied title only; vary type placement and scale. No invented dates, prices or claims.',
}
