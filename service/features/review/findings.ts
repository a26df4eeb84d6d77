import { layOutTextPages, type Highlight, type Paper } from '../../company/paper.ts'

export type Severity = keyof typeof COLORS

/** A problem that a review has found in a passage of a document. */
export interface Concern {
  quote: string
  severity: Severity
  category: string
  risk: string
  action: string
  standard?: string
  deviation?: string
  replacement?: string
  citation?: string
  url?: string
  trades?: string[]
  isDisputed?: boolean
  isSecondPass?: boolean
  /**
   * Whether the quoted passage doesn't occur in the document, so that nothing can be highlighted.
   */
  isMissingInDocument?: boolean
}

export interface LocatedConcern extends Concern {
  start: number | null
  end: number | null
}

/**
 * For each severity of a problem, worst first, the color of the outline around the affected passage
 * in the document.
 */
export const COLORS = {
  critical: [0.89, 0.29, 0.29],
  high: [0.89, 0.29, 0.29],
  medium: [0.94, 0.62, 0.15],
  low: [0.22, 0.54, 0.87],
} as const

export const toConcernHighlights = (
  locatedConcerns: readonly Pick<LocatedConcern, 'start' | 'end' | 'severity'>[],
): Highlight[] =>
  locatedConcerns.flatMap(({ start, end, severity }) =>
    start === null || end === null ? [] : [{ start, end, color: COLORS[severity] }],
  )

/**
 * Finds each quoted passage in the text of a document, and adds its start and end. They are null if
 * the passage isn't found. Line breaks don't matter.
 */
export function locateQuotes<Quoted extends Pick<Concern, 'quote'>>(
  text: string,
  concerns: readonly Quoted[],
): (Quoted & Pick<LocatedConcern, 'start' | 'end'>)[] {
  return concerns.map((concern) => {
    const words = concern.quote
      .split(/\s+/)
      .map((word) => word.replace(/[$()*+.?[\\\]^{|}]/g, '\\$&'))
    const found = new RegExp(words.join('\\s+')).exec(text)
    return {
      ...concern,
      start: found?.index ?? null,
      end: found ? found.index + found[0].length : null,
    }
  })
}

const RULES: [word: RegExp, concern: Omit<Concern, 'quote'>][] = [
  [
    /\bliability\b/i,
    {
      severity: 'high',
      category: 'damages',
      risk: 'This clause should say who’s liable for damage and up to what amount.',
      action: 'Limit liability to the insured amount.',
      replacement: 'Each party’s liability is limited to the amount of its insurance coverage.',
    },
  ],
  [
    /\bpayment\b/i,
    {
      severity: 'medium',
      category: 'payment',
      risk: 'The payment terms may not match yours.',
      action: 'Compare them with your usual 30 days.',
      replacement: 'Payment is due within 30 days of the invoice.',
    },
  ],
  [
    /\binsurance\b|\bpolicy\b/i,
    {
      severity: 'medium',
      category: 'insurance',
      risk: 'Your policy may not cover what’s required here.',
      action: 'Ask your insurer to confirm your coverage.',
    },
  ],
  [
    /\bwithin\b/i,
    {
      severity: 'low',
      category: 'notice',
      risk: 'This deadline is easy to miss.',
      action: 'Add the date to your calendar.',
    },
  ],
]

/**
 * Matches a sentence, which can span several lines. It ends after a short line if the next line
 * starts with a capital letter, because the short line is then a heading or a list item.
 */
const SENTENCE = /[^\s.](?:[^.\f\n]+|\n(?!(?<=^.{1,40}\n)\p{Lu})|\.\d)*\.?/gmu

/** Finds sentences with words that often mean trouble in a contract, such as "liability". */
export function findContractConcerns(text: string, maxCount = 12): LocatedConcern[] {
  const found: LocatedConcern[] = []
  for (const { 0: sentence, index } of text.matchAll(SENTENCE)) {
    const rule = RULES.find(([word]) => word.test(sentence))
    if (!rule) continue
    found.push({ ...rule[1], quote: sentence, start: index, end: index + sentence.length })
    if (found.length === maxCount) break
  }
  return found
}

const CHAPEL_LINES = [
  'The slate is laid in three layers and fixed with copper nails of the length that the drawings give.',
  'Samples of all visible materials are handed to the architect before any work on the roof begins.',
  'Damaged battens are replaced, treated against insects and left to dry for at least four full days.',
  'The bell tower stays in use: no scaffold may cover its openings on Sundays or during a service.',
]

let chapel: Paper | undefined

/**
 * Returns a sample document with 300 pages. It is only created when it is needed, because that
 * takes time.
 */
export function getLongSampleDocument(): Paper {
  chapel ??= layOutTextPages(
    Array.from({ length: 300 }, (_, page) => {
      const lines = Array.from(
        { length: 22 },
        (_each, line) => CHAPEL_LINES[(page + line) % CHAPEL_LINES.length],
      )
      if (page % 3 !== 2)
        lines[7] = `Section ${page + 1} requires proof of insurance within ${(page % 9) + 2} days of the order.`
      return `SECTION ${page + 1}\n${lines.join('\n')}`
    }).join('\f'),
  )
  return chapel
}
