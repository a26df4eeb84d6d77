/*
 * Holds the help texts for the views of the Campaigns panel, keyed by view. A view is either a
 * filter of the campaign list or a section of one campaign, and both kinds share one lookup table.
 * `CampaignViewGuide` reads an entry by its key and shows the title in its header and the rest in
 * the collapsible part, except for the question, which it passes on when the user asks for help. A
 * separate set marks the views that also get the note about statuses.
 */
import type { StatusFilter } from '../campaigns.ts'

/**
 * These names are keys of `GUIDES` and, except for 'utm', are also displayed to the user as they
 * are. Renaming one therefore changes visible text as well as the lookup.
 */
export type Section = 'brief' | 'assets' | 'performance' | 'log' | 'utm'
/**
 * Both unions are merged into one set of keys, so a filter and a section must not share a name, or
 * they would get the same guide. A value added to either union makes `GUIDES` fail to compile
 * until it has a guide. `VIEWS_WITH_STATUS_NOTE` has no such check: a new view simply goes without
 * the note unless it is added there. At present the set contains the six list filters and 'brief',
 * but not 'assets', 'performance', 'log' or 'utm'.
 */
export type GuidedView = StatusFilter | Section

/**
 * The texts are rendered as plain strings, so markup or Markdown in them would appear literally.
 */
interface Guide {
  /**
   * Visible even while the guide is collapsed. It is part of the toggle button, so it also belongs
   * to the name that screen readers announce for that button; a short sentence works best.
   */
  title: string
  /**
   * Shown as a single paragraph above the steps once the guide is expanded, so it can assume that
   * the title has been read.
   */
  description: string
  /**
   * The steps become a numbered list in the order of the array. Each title also serves as the
   * React key of its list item, so titles must be unique within a guide, though two guides may use
   * the same one. The type allows any number of steps.
   */
  steps: readonly (readonly [title: string, text: string])[]
  /** A question about this view, which the user can send to the assistant. */
  question: string
}

/**
 * Several texts state how other parts of the panel behave, and nothing checks them against the
 * code. For example, 'assets' names JPEG, PNG and WebP as upload formats, and 'performance' says
 * that identical rows are skipped while conflicting rows need review. Change such a text together
 * with the behavior it describes. The questions are written from the user's point of view and
 * carry limits for the assistant: the one for 'assets' asks it not to generate an image yet, and
 * the one for 'all' asks it to read the current campaigns first. Keep these limits when rewording
 * a question.
 */
export const GUIDES: Readonly<Record<GuidedView, Guide>> = {
  all: {
    title: 'A clear plan for every campaign.',
    description:
      'Keep the goal, creative work and results together. Start small, then ask Quorvin to help with the next step.',
    steps: [
      ['Plan', 'Set a goal, audience and budget in Brief.'],
      ['Prepare', 'Create copy and images in Assets, then review them.'],
      ['Learn', 'Bring in results and ask Quorvin what to improve.'],
    ],
    question:
      'Help me decide the next useful step for my campaigns. Read the current campaigns first.',
  },
  planning: {
    title: 'Turn an idea into a workable plan.',
    description:
      'These campaigns are still taking shape. Open a Brief to decide who you want to reach and what success looks like.',
    steps: [
      ['Set the goal', 'Describe the offer and the audience in plain language.'],
      ['Prepare the pieces', 'Add channels, dates, a budget and draft assets.'],
      ['Mark it ready', 'Move to Ready once the plan and creative are reviewed.'],
    ],
    question: 'Review my planning campaigns and help me identify what still needs preparation.',
  },
  ready: {
    title: 'One last check before launch.',
    description:
      'Review the offer, artwork, destination links and budget before arranging publication in your advertising tools.',
    steps: [
      ['Check the details', 'Confirm the audience, dates and channel plan.'],
      ['Review the creative', 'Check image details, spelling, claims and tracking links.'],
      ['Track the launch', 'Mark Active after you have confirmed the actual launch.'],
    ],
    question: 'Review my ready campaigns and suggest a short pre-launch checklist.',
  },
  active: {
    title: 'Keep an eye on what is working.',
    description:
      'These campaigns are marked Active in Quorvin. Add current results so you and Quorvin can make informed adjustments.',
    steps: [
      ['Bring in results', 'Import a supported performance CSV.'],
      ['Review the signals', 'Check spend, conversions and any available alerts.'],
      ['Record decisions', 'Use Log to keep track of changes and the reason for them.'],
    ],
    question:
      'Review the available results for my active campaigns. Explain missing or outdated data before recommending changes.',
  },
  paused: {
    title: 'Pick up again with a clear reason.',
    description:
      'Keep paused work organized while you decide what needs to change before restarting.',
    steps: [
      ['Find the reason', 'Read the latest notes and results.'],
      ['Adjust the plan', 'Review the offer, creative or budget before restarting.'],
      ['Confirm the restart', 'Check the advertising platform before marking Active.'],
    ],
    question: 'Review my paused campaigns and help me decide what to check before restarting.',
  },
  completed: {
    title: 'Keep the lessons from the last run.',
    description:
      'Review final results, note what you learned and keep useful creative for your next campaign.',
    steps: [
      ['Close the numbers', 'Import the final supported report if available.'],
      ['Capture the learning', 'Record what worked and what you would change.'],
      ['Keep it useful', 'Revisit saved assets or archive the campaign when appropriate.'],
    ],
    question:
      'Review my completed campaigns and summarize lessons supported by their available results.',
  },
  brief: {
    title: 'Give the campaign a clear direction.',
    description:
      'The Brief is your shared plan: the goal, audience, budget, dates and channels. Fill in what you know and refine it with Quorvin.',
    steps: [
      ['Start with the outcome', 'What should someone do after seeing your campaign?'],
      ['Add practical details', 'Set the audience, dates and budget; add channels as needed.'],
      ['Keep the plan current', 'Update the brief when decisions change.'],
    ],
    question:
      'Review this campaign brief and help me fill the most important gaps. Ask one simple question at a time.',
  },
  assets: {
    title: 'Make the pieces your campaign needs.',
    description:
      'Create copy or an image, then review the saved result below. Add product or brand photos when you want the image to draw from your own material.',
    steps: [
      ['Choose what to make', 'Generate copy from the brief, or describe an image.'],
      [
        'Add your photos',
        'Upload JPEG, PNG or WebP photos, or choose from My Files. Explain how to use them in the image description.',
      ],
      [
        'Review before sharing',
        'Generated details can change. Check products, logos, text and claims before publishing.',
      ],
    ],
    question:
      'Review this campaign brief and saved assets, then help me choose the next piece of creative to prepare. Do not generate an image yet.',
  },
  performance: {
    title: 'Turn results into the next decision.',
    description:
      'Import a Google Ads, Meta Ads or LinkedIn CSV to review saved spend, clicks and conversions. The numbers here reflect imported reports.',
    steps: [
      ['Export a report', 'Download a performance CSV from a supported ad platform.'],
      [
        'Import and review',
        'Choose the file below. Identical rows are skipped; conflicting rows need review.',
      ],
      ['Ask what it means', 'Have Quorvin explain the available results and any gaps.'],
    ],
    question:
      'Explain this campaign’s available performance in plain language. Identify the reporting dates, missing data and one sensible next step.',
  },
  log: {
    title: 'Remember what changed—and why.',
    description:
      'Keep decisions and campaign activity in one timeline so you, your team and Quorvin can follow the story.',
    steps: [
      ['Leave a useful note', 'Record the decision, the reason and any next step.'],
      ['Review the timeline', 'Use dates and activity types to find context.'],
      [
        'Keep claims precise',
        'A note records information; it does not itself change an external ad.',
      ],
    ],
    question:
      'Summarize this campaign’s recent log and highlight decisions or follow-ups that need my attention.',
  },
  utm: {
    title: 'Know where a visit came from.',
    description:
      'A UTM link is your normal website link with tracking labels added. Use a different label for each placement you want to compare.',
    steps: [
      ['Paste the destination', 'Use the page you want people to visit.'],
      [
        'Name the placement',
        'For example: source “google”, medium “cpc”. Optional details distinguish keywords or creative variants.',
      ],
      [
        'Copy into your ad',
        'Save the link and use it in the relevant ad or email. Your website analytics must support UTM reporting.',
      ],
    ],
    question:
      'Help me choose clear tracking labels for this campaign’s links. Explain source and medium with an example for my channels.',
  },
}

/**
 * Views of the Campaigns panel whose guide explains that a campaign's status doesn't start or stop
 * ads on other platforms.
 */
export const VIEWS_WITH_STATUS_NOTE: ReadonlySet<GuidedView> = new Set([
  'all',
  'planning',
  'ready',
  'active',
  'paused',
  'completed',
  'brief',
])
