/*
 * Lets the chat list the designs, answer questions about one of them, change it or create a new
 * one. `topics` describes the designs to the assistant, and `acts` pairs patterns with handlers,
 * for which `createDesignAction` loads the chosen design. Animations and brand colors go through
 * `proposeDesignChange`, which saves a new version only after the user says yes, whereas sharing
 * with a project and making artwork start at once. Comments and copies come from `reviews`, and
 * `findDesignIssues` supplies the points to check.
 */
import { applyBrandKit } from '../../../src/creatives/document/applyBrandKit.ts'
import type { BrandKit } from '../../../src/creatives/document/brand.ts'
import { getPage, getPages, replacePage } from '../../../src/creatives/document/pages.ts'
import type { CreativeDocument } from '../../../src/creatives/document/records.ts'
import { formatCountWithNoun } from '../../../src/lib/text.ts'
import { formatDate } from '../../../src/lib/time.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { startPictureGeneration } from '../../assistant/demos.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import { addYesNoQuestion } from '../../assistant/next.ts'
import type { Act, Topic } from '../../assistant/topics.ts'
import { createWordMatcher, containsWords } from '../../assistant/words.ts'
import projects from '../projects/projects.ts'
import designs, { type StoredDesign } from './designs.ts'
import items from './items.ts'
import { findDesignIssues } from './findDesignIssues.ts'
import reviews from './reviews.ts'
import { createDesignFromBrief } from './skills.ts'

/**
 * Null means that the handler has nothing to answer, such as when there is no brand kit or the
 * sentence names no known project.
 */
type ActionHandler = (turn: Turn, design: StoredDesign, sentence: string) => Answer | null

/**
 * Adapts a handler to an act. Only the id is taken from the topic's entry, and the stored design
 * is read when the sentence is answered.
 */
const createDesignAction = (pattern: RegExp, answer: ActionHandler): Act => ({
  pattern,
  answer: (turn, { id }, { sentence }) => answer(turn, turn.world.use(designs).get(id), sentence),
})

const formatBulletList = (lines: readonly string[]) => lines.map((line) => `- ${line}`).join('\n')

/**
 * Asks the user whether to change a design. If the reply is "yes", the change is saved as a new
 * version.
 */
const proposeDesignChange = (
  { id }: StoredDesign,
  text: string,
  applyChange: (document: CreativeDocument) => CreativeDocument,
): Answer =>
  addYesNoQuestion({ text }, 'Should I do that?', ({ world }) => {
    // This runs after the reply. The document is read again, so edits saved since the question are
    // kept. `applyChange` must therefore work on its argument, not on the design from the time of
    // the question.
    const table = world.use(designs)
    const { revision } = table.change(id, {
      document: applyChange(table.get(id).document),
      updated_at: new Date().toISOString(),
    })
    return {
      text: `It’s saved as version ${revision}. You can still go back to the previous one.`,
      events: [createResourceChangedEvent('creatives', id)],
    }
  })

/** Suggests changing a design to the company's colors and fonts, in readable combinations. */
function proposeApplyingBrandKit({ world }: Turn, design: StoredDesign): Answer | null {
  // The first item of the kind “brand” counts as the brand kit. Without one, the user isn't asked
  // anything.
  const kit = world
    .use(items)
    .all()
    .find(({ kind }) => kind === 'brand')
  if (!kit) return null
  const { title } = design.document
  return proposeDesignChange(
    design,
    `I can apply the colors and fonts of **${kit.name}** to “${title}” to make it easier to read. I won’t change its text or anything you’ve protected.`,
    (document) => applyBrandKit(document, kit.data as unknown as BrandKit),
  )
}

/**
 * Suggests an animation for the object of a design that the user has named, or else for the whole
 * page.
 */
function proposeAnimation(design: StoredDesign, sentence: string): Answer {
  // Sentences count pages from 1, but the index starts at 0: “page 3” gives 2, and a sentence
  // without a page number gives 0.
  const index = Number(/\bpage (\d+)/.exec(sentence)?.[1] ?? 1) - 1
  const name = /\bobject (\w+)/.exec(sentence)?.[1]
  // The word after “object” can be in the object's name or be its id. Without such a word, nothing
  // matches, and the suggestion is for the whole page.
  const isRequestedObject = ({ name: own, id }: { name: string; id: string }) =>
    name !== undefined && (containsWords(own, name) || id === name)
  const { elements } = getPage(design.document, index)
  const element = elements.find(isRequestedObject)
  return proposeDesignChange(
    design,
    element
      ? `“${element.name}” would fade in gently. Everything else stays as it is.`
      : 'The objects on this page would fade in one by one. Anything with its own animation keeps it.',
    (document) => {
      // The page comes from the current document, and the element is matched by id, because its
      // other properties may have changed since the question. A locked object stays as it is.
      const page = getPage(document, index)
      return {
        ...replacePage(document, index, {
          ...page,
          ...(element
            ? {
                elements: page.elements.map((it) =>
                  it.id === element.id && !it.locked
                    ? { ...it, animation: { mode: 'custom', enter: 'fade', duration: 0.8 } }
                    : it,
                ),
              }
            : { animation: { ...page.animation, preset: 'subtle', phase: 'in' } }),
        }),
        motion: document.motion ?? MOTION,
      }
    },
  )
}

/**
 * Defaults for a design without motion settings. A design that has its own keeps them as they are,
 * because the two aren't merged.
 */
const MOTION = {
  scene_seconds: 4,
  transition: 'fade',
  text_effect: 'rise',
  photo_effect: 'none',
} as const

/**
 * Patterns can overlap: “review the feedback” fits both the one for feedback and the last one,
 * which has more general verbs. Compare a pattern with the others before you widen it.
 */
const acts: readonly Act[] = [
  createDesignAction(/\bcompare\b/i, ({ world }, { id, document }, sentence) => {
    const isSaid = createWordMatcher(sentence)
    // The sentence may contain the ids of both designs, so the current one is excluded from the
    // search.
    const other = world
      .use(designs)
      .all()
      .find((it) => it.id !== id && isSaid(String(it.id)))
    if (!other)
      return { text: 'I could only find one of these designs. What’s the title of the other one?' }
    return {
      steps: ['Opening both designs…'],
      text: [document, other.document]
        .map(
          (it) =>
            `**${it.title}** (${it.width} × ${it.height})\n\n${formatBulletList(findDesignIssues(it))}`,
        )
        .join('\n\n'),
    }
  }),
  createDesignAction(/\bfeedback\b/i, ({ world }, { id, document }) => {
    // Settled comments are listed too, with a mark, whereas the entries in `topics` count only
    // open ones.
    const comments = world.use(reviews).getComments(id)
    return {
      text:
        comments.length > 0
          ? `Here’s the feedback on “${document.title}”:\n\n${formatBulletList(comments.map((it) => `${it.by}, ${formatDate(it.created_at)}: “${it.text}”${it.isSettled ? ' (settled)' : ''}`))}`
          : `There’s no feedback on “${document.title}” yet.`,
    }
  }),
  createDesignAction(/\bprivate notes\b/i, (_turn, { document }) => ({
    text: document.notes
      ? `These are your notes for “${document.title}”:\n\n${document.notes}`
      : `“${document.title}” doesn’t have any notes yet. Start with who should see it and what they should do next.`,
  })),
  createDesignAction(/\bproject\b/i, ({ world }, { id, document }, sentence) => {
    const isSaid = createWordMatcher(sentence)
    const project = world
      .use(projects)
      .all()
      .find((it) => isSaid(it.project_name))
    if (!project) return null
    // Takes effect without a question, unlike the changes to the design itself. The event names
    // the project, not the design, as the changed resource.
    world.use(reviews).shareWithProject(id, project.id)
    return {
      text: `“${document.title}” is now in the project “${project.project_name}”. Its members can view it and comment on it.`,
      events: [createResourceChangedEvent('projects', project.id)],
    }
  }),
  createDesignAction(/\b(?:background artwork|artwork prompt)\b/i, (turn) => ({
    ...startPictureGeneration(turn),
    text: 'I’m making artwork for it. It will appear here and in Files in a moment. To add it to the page, go to Assets.',
  })),
  createDesignAction(/\b(?:animat\w+|entrance)\b/i, (_turn, design, sentence) =>
    proposeAnimation(design, sentence),
  ),
  createDesignAction(/\b(?:contrast and text fit|visual style)\b/i, proposeApplyingBrandKit),
  createDesignAction(/\bdestinations\b/i, ({ world }, { id, document }) => {
    // Copies of all designs are in one table, so they're filtered by design. Each has its own
    // revision, which is shown instead of the design's.
    const copies = world
      .use(reviews)
      .copies.all()
      .filter(({ design_id }) => design_id === id)
    const copyDescriptions = copies.map(
      (it) => `${it.destination}: version ${it.revision}, ${formatDate(it.created_at)}`,
    )
    return {
      text: `“${document.title}” can go to a project, a campaign, a newsletter, and your website. ${copyDescriptions.length > 0 ? `Existing copies:\n\n${formatBulletList(copyDescriptions)}` : 'You haven’t sent any copies yet.'}\n\n${findDesignIssues(document).length > 0 ? `Check these first:\n\n${formatBulletList(findDesignIssues(document))}` : 'It’s ready to go.'}`,
    }
  }),
  createDesignAction(
    /\b(?:review|read|inspect|assess|improve|refine|develop|revise|implement|write)\b/i,
    (turn, { document }) => {
      // The reply is based on the stored design, so it doesn't cover edits that aren't saved yet.
      // That's why its text mentions the saved version.
      const found = findDesignIssues(document)
      return {
        steps: ['Opening the design…', 'Looking at its pages…'],
        text: [
          `I reviewed ${formatCountWithNoun(getPages(document).length, 'page')} of the saved version of “${document.title}”.`,
          document.brief
            ? `Your brief says: “${document.brief}”`
            : 'It doesn’t have a brief yet. Who should see it, and what should they do next?',
          found.length > 0
            ? formatBulletList(found)
            : 'The text is easy to read, and nothing is missing.',
          'I haven’t changed anything.',
        ].join('\n\n'),
        events: [createOpenPanelEvent(turn, 'creatives')],
      }
    },
  ),
]

export const topics: readonly Topic[] = [
  {
    called: 'designs',
    pattern: /\b(?:designs?|flyers?|posters?|yard signs?|artwork|interactive prototype)\b/i,
    panel: 'creatives',
    example: 'Which designs do we have?',
    entries(world) {
      // `getComments` is called without its object below, so it must not depend on `this`.
      const { copies, getComments } = world.use(reviews)
      return world
        .use(designs)
        .all()
        .filter(({ archived }) => !archived)
        .map(({ id, document, updated_at }) => {
          const open = getComments(id).filter(({ isSettled }) => !isSettled).length
          // `about` holds the ids of this design's copies as strings. The empty array drops the
          // copies of other designs.
          return {
            id,
            title: document.title,
            changed: updated_at,
            about: copies.all().flatMap((copy) => (copy.design_id === id ? String(copy.id) : [])),
            needs: open > 0 ? `${formatCountWithNoun(open, 'open comment')}.` : null,
            facts: {
              Pages: formatCountWithNoun(getPages(document).length, 'page'),
              Size: `${document.width} × ${document.height}`,
            },
            text: document.brief,
          }
        })
    },
    acts,
    // No kind is passed, so the title is used twice: to find the format and as the text of the
    // design.
    make: ({ world }, title) => createDesignFromBrief(world, title),
  },
]
