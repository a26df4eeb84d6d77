/*
 * Answers chat messages about document reviews: it formats a redlined version from the user's
 * decisions, starts a review of an attached file, and answers questions from the latest review.
 * Each skill pairs a pattern with an answer function that receives the turn and the captured
 * groups, and returns null if it doesn't want the message. Some answers have a read step, whose
 * result replaces parts of the first answer; an empty object leaves it as it is. The order of the
 * skills matters, because a comparison with an attachment must reach the review skill before the
 * one that uses the latest review.
 */
import type { Answer, Turn } from '../../assistant/answer.ts'
import { createOpenPanelEvent } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import { createWordMatcher, getKeywords } from '../../assistant/words.ts'
import { extractFileText } from '../../company/extractFileText.ts'
import documentReviews from './library.ts'
import reviewResults from './results.ts'

const skills: Skill[] = [
  {
    // Matches the message that the app sends after the user has accepted or rejected the findings
    // of a review.
    pattern: /^write a redlined version of “(.+?)” with these decisions:\s*([^]+)$/i,
    answer(_turn, title = '', decisions = '') {
      // Split the message at lines that begin with a quoted clause, not at each line: clauses can
      // contain quotes, and the user's own text can have several paragraphs.
      const clauses = decisions.split(/\n(?=- “)/).flatMap((written) => {
        // The clause ends at the first closing quote followed by a colon and a space. Pieces that
        // don't fit yield an empty list, which flatMap drops.
        const [, clause, decision = ''] = /^- “([^]+?)”: ([^]+)$/.exec(written) ?? []
        return clause ? formatClauseWithChanges(clause, decision) : []
      })
      if (clauses.length === 0) return null
      return {
        steps: ['Going through the clauses…'],
        text: `**${title}**, with your changes. Crossed-out text is deleted, and bold text replaces it:\n\n${clauses.join('\n\n')}\n\nEverything else stays the same. Send it to the other side before you sign.`,
      }
    },
  },
  {
    pattern: /^review (?:this|it|the attached|my)(?:$| (document|contract|file)\b)/i,
    // "Review this contract" captures a kind and is answered even without a file, by asking for
    // one. A bare "review this" captures nothing and counts only if a file is attached.
    answer: (turn, kind) => (kind || turn.files.length > 0 ? reviewDocument(turn) : null),
  },
  {
    // If a document is attached, this is a request to review it. Without an attachment, the next
    // skill answers it from the latest review.
    pattern: /^compare\b.*\bwith (?:our|the) (?:standard|usual) terms$/i,
    answer: (turn) => (turn.files.length > 0 ? reviewDocument(turn) : null),
  },
  {
    // Matches questions about the latest review.
    pattern:
      /^(compare\b.*\bwith (?:our|the) (?:standard|usual) terms|(?:write down what to|list what we should) ask before we sign|is anything missing that we usually (?:have|include)|what happens if (?!i\b).+)$/i,
    answer: (turn, question = '') => ({
      steps: ['Looking at your last review…'],
      events: [createOpenPanelEvent(turn, 'document_review_library')],
      text: 'No documents have been reviewed yet. Attach the contract, and choose “Review Contract or Document”.',
      async read() {
        const last = await turn.world.use(reviewResults).getLatestReview()
        if (!last) return {}
        const { review, findings } = last
        const words = getKeywords(question)
        // Takes the first finding whose quote or risk matches at least one keyword of the
        // question. Only "what happens if" questions use it.
        const clause = findings.find(({ quote, risk }) =>
          words.some(createWordMatcher(`${quote} ${risk}`)),
        )
        // A comparison lists quotes beside their usual terms, a question about missing terms lists
        // just the usual terms, and the rest list actions. Findings without a standard drop out of
        // the first two.
        const getAnswerBulletPoints = () => {
          if (/^compare/i.test(question))
            return findings.flatMap(({ quote, standard }) =>
              standard ? `“${quote}” Usual: ${standard}` : [],
            )
          if (/missing/i.test(question)) return findings.flatMap(({ standard }) => standard ?? [])
          return findings.map(({ action }) => action)
        }
        const getReviewAnswerText = () => {
          if (!/^what happens/i.test(question))
            return getAnswerBulletPoints()
              .slice(0, 6)
              .map((point) => `- ${point}`)
              .join('\n')
          if (clause) return `“${clause.quote}” ${clause.risk}`
          return 'The document doesn’t cover that. Ask for a clause before you sign.'
        }
        return {
          text: `From “${review.title}”:\n\n${getReviewAnswerText()}\n\n[[REVIEW_CARD:${review.id}]]`,
        }
      },
    }),
  },
]
export default skills

/**
 * Accepting or deleting counts only if at most four characters follow the word. "Delete it"
 * strikes the clause out, but "Accept with a cap of 5%" is taken as new text, placed after the
 * struck-out clause.
 */
function formatClauseWithChanges(clause: string, decisionOrNewText: string): string {
  if (/^accept(?:ed)?\b.{0,4}$/i.test(decisionOrNewText)) return `${clause} *(unchanged)*`
  const old = wrapEachParagraph(clause, '~~')
  return /^delete\b.{0,4}$/i.test(decisionOrNewText)
    ? old
    : `${old} ${wrapEachParagraph(decisionOrNewText, '**')}`
}

/**
 * Adds Markdown formatting, such as "**", to a text. Formats each paragraph separately, because the
 * formatting can't span several paragraphs.
 */
const wrapEachParagraph = (text: string, mark: string) =>
  text
    .trim()
    .split(/\s*\n\s*/)
    .map((paragraph) => `${mark}${paragraph}${mark}`)
    .join('\n\n')

/**
 * Reviews the first attached file only. Without one, it asks for a file and handles the next
 * message itself if that has an attachment; otherwise it returns null. The findings aren't
 * computed here but when results.ts is first asked for this review.
 */
export function reviewDocument({ world, files: [file] }: Turn): Answer {
  if (!file)
    return {
      text: 'Attach the contract or document you want me to review.',
      next: { reply: (nextTurn) => (nextTurn.files.length > 0 ? reviewDocument(nextTurn) : null) },
    }
  const title = file.title || file.content.name
  const reviews = world.use(documentReviews)
  // Saved as completed before the file has been read, because the answer needs the id for its
  // review card. The read step corrects the status if there is no text.
  const { id } = reviews.add({
    kind: 'review',
    title,
    status: 'completed',
    happened_at: new Date().toISOString(),
    isOwn: true,
    documents: [{ file: file.id, direction: 'input' }],
    thread_id: null,
  })
  return {
    steps: ['Reviewing your documents…'],
    text: `I’ve reviewed ${title}.\n\n[[REVIEW_CARD:${id}]]`,
    async read() {
      if (await extractFileText(file.content)) return {}
      reviews.change(id, { status: 'failed' })
      return { text: `${title} doesn’t have any text I can read, so I couldn’t check it.` }
    },
  }
}
