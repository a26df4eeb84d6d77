interface BriefStep {
  key: string
  title: string
  hint: string
  /** Labels of the questions, by the field name of the answer. */
  questions: Readonly<Record<string, string>>
  /** Further questions that are hidden until the user clicks "More references". */
  more?: Readonly<Record<string, string>>
}

export const DESIGN_BRIEF_STEPS: readonly BriefStep[] = [
  {
    key: 'direction',
    title: '1. Design direction',
    hint: 'Tell Quorvin how this should feel. Your saved logo, colors and fonts remain in the brand controls.',
    questions: {
      design_words: 'Words that describe your design preferences',
      interface_style: 'Interface preference: restrained to expressive',
      match_brand: 'Should this match the existing aesthetic?',
      establish_brand: 'Will this establish a new aesthetic?',
    },
  },
  {
    key: 'references',
    title: '2. Inspiration',
    hint: 'One or two examples and what you like about them are enough.',
    questions: {
      current_site: 'Current website or app',
      reference_1: 'First reference website/app',
      reference_1_why: 'Why do you like the first reference?',
      reference_2: 'Second reference website/app',
      reference_2_why: 'Why do you like the second reference?',
    },
    more: {
      reference_3: 'Third reference website/app',
      reference_3_why: 'Why do you like the third reference?',
      reference_4: 'Fourth reference website/app',
      reference_4_why: 'Why do you like the fourth reference?',
    },
  },
  {
    key: 'audience',
    title: '3. Audience & requirements',
    hint: 'Focus on context that changes the design: who it serves, how they use it, and anything to include or avoid.',
    questions: {
      industries: 'Industries served',
      audience_technology: 'Customer technology experience',
      additional: 'Additional details',
    },
  },
]

/**
 * Returns whether a single-line field is enough for the answer to a question, because it is a name
 * or a URL.
 */
export const isSingleLineQuestion = (key: string): boolean =>
  /^(current_site|reference_\d)$/.test(key)
