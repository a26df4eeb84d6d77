/*
 * Answers questions about local businesses by matching a message against patterns and filling a
 * reply from the town directory and the saved area comparisons. The capture groups of a pattern
 * become the arguments after the turn, so their order has to agree with the parameters of the
 * answer function. A function returns null when it has no reply to give. Searching changes nothing
 * in the world: a list is saved only in a later turn, once the user agrees or types a command that
 * begins with “save”.
 */
import { formatCount, formatCountWithNoun } from '../../../src/lib/text.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import { isAboutExternalService } from '../../assistant/lookUp.ts'
import { createDraftAnswer, addYesNoQuestion } from '../../assistant/next.ts'
import type { Skill } from '../../assistant/skills.ts'
import { capitalize, containsWords } from '../../assistant/words.ts'
import marketAreas from './areas.ts'
import marketIntelligence from './businesses.ts'
import { findBusinessKinds } from './nearby.ts'
import type { Business } from './records.ts'
import { BUSINESSES, KINDS } from './town.ts'

const MAX = 8

/**
 * Skills of the assistant that answer questions about businesses in the town's directory, which
 * contains their addresses, phone numbers and ratings.
 */
const skills: Skill[] = [
  {
    example: 'Find property managers near us',
    pattern:
      /^(?:find |which |show (?:me )?|search for )?((?:[a-z-]+ ){0,2}[a-z-]+) (?:near|within|in|around) .+$/i,
    answer: searchBusinesses,
  },
  {
    pattern: /^find (.+) near (?:us|me|here)$/i,
    // A request such as “find plumbers near us” also fits the search entry above, which gives null
    // for a kind without matches. This reply repeats the request and reads the labels from KINDS,
    // so a kind added there is mentioned without a change here.
    answer: (_turn, what = '') => ({
      text: `The Port Alder directory doesn’t list ${what}. It includes ${Object.values(KINDS)
        .map(({ label }) => label.toLowerCase())
        .join(', ')}.`,
    }),
  },
  {
    pattern:
      /\blooks? after\b.*\b(?:buildings|houses|roofs)\b|^(?:find|list|show|which|who)\b.*\bmanages?\b.*\b(?:buildings|houses|roofs)\b/i,
    // The pattern captures nothing, so the words to search for are passed in by hand.
    answer: (turn) => searchBusinesses(turn, 'property managers'),
  },
  {
    pattern: /\bplan residential outreach for (.+?) in zip area (\d{5})/i,
    answer: suggestOutreachInArea,
  },
  {
    pattern:
      /^(?:which|what) (?:areas|streets|neighborhoods)\b.*\b(?:(?:homes|houses|roofs)\b.*\bold(?:er)?|old(?:er|est)? (?:homes|houses|roofs)|mailers?|mailing)\b/i,
    answer(turn) {
      // An area without a housing figure counts as 0 and sorts behind the ones with older homes.
      // With no saved areas, `oldest` is undefined and the answer is null.
      const [oldest] = getComparedAreas(turn).toSorted(
        (a, b) => (b.older_housing_pct ?? 0) - (a.older_housing_pct ?? 0),
      )
      return oldest ? suggestOutreachInArea(turn, 'Roof inspections', oldest.zip) : null
    },
  },
  {
    example: 'Compare us with Ridgeline Roofing',
    pattern:
      /^(?:compare (?:us|our company) (?:with|to)|what do (?:people|customers) (?:praise|like|say) about) (?!us\b)(.+)$/i,
    answer: describeCompetitorRanking,
  },
  {
    pattern: /\breferral partner categories\b/i,
    // REFERRAL_PARTNERS is a constant initialized further down. Reading it here works because the
    // function runs after the module has loaded; building the rows directly in the skills array
    // would throw.
    answer(turn) {
      const rows = REFERRAL_PARTNERS.map(([kind, why]) => `- **${KINDS[kind]?.label}**: ${why}`)
      return {
        text: `These businesses often hear about roof problems before you do:\n\n${rows.join('\n')}\n\nI’d start with home inspectors. Choose them under Find Leads, or say “find home inspectors near us”.`,
        events: [createOpenPanelEvent(turn, 'market_intelligence')],
      }
    },
  },
]
export default skills

/**
 * Joins the areas of all saved comparisons into one flat list. A comparison that has no result yet
 * adds nothing.
 */
const getComparedAreas = ({ world }: Turn) =>
  world
    .use(marketAreas)
    .all()
    .flatMap(({ result }) => result?.areas ?? [])

/**
 * Drafts a plan for advertising a service in a ZIP code area. It is based on census data of the
 * whole area, not on data about individual residents.
 */
function suggestOutreachInArea(turn: Turn, service = '', zip = ''): Answer | null {
  // If several comparisons contain the same ZIP code, the first one in the table supplies the
  // figures.
  const area = getComparedAreas(turn).find((it) => it.zip === zip)
  // A figure that is missing or 0 is falsy and gets filtered out, so the plan doesn’t print
  // “null%” or “0 households”. An empty list then selects the general wording below.
  const areaFacts = [
    area?.households && `${formatCount(area.households)} households`,
    area?.older_housing_pct && `${area.older_housing_pct}% of homes were built before 1980`,
    area?.owner_occupied_pct && `${area.owner_occupied_pct}% are owner-occupied`,
  ].filter(Boolean)
  return createDraftAnswer(
    areaFacts.length > 0
      ? `Here’s a plan to start small in ${zip}:`
      : `Your saved comparisons don’t include ${zip}, so here’s a general plan:`,
    [
      `**${service} in ${zip}**`,
      areaFacts.length > 0 && `Why it fits: ${areaFacts.join(', ')}.`,
      'What we don’t know: how old the roofs are and who’s already planning to replace one.',
      'The test: 200 postcards to the streets with the oldest homes, offering a free roof inspection through the end of next month. Ten calls would pay for it.',
      'The next step: choose the streets and write the postcard.',
    ]
      .filter(Boolean)
      .join('\n\n'),
  )
}

/** Describes a competitor, with its rank by rating among the roofers of the town. */
function describeCompetitorRanking(turn: Turn, competitorName = ''): Answer | null {
  // Looks through all kinds of businesses, not just roofers, and takes the first match in
  // directory order. That’s why the reply below also has wording for a business that isn’t a
  // competitor.
  const business = BUSINESSES.find(({ name }) => containsWords(name, competitorName))
  if (!business) return null
  // Number(null) is 0, which puts roofers without a rating last. Equal ratings keep their
  // directory order, because the sort is stable.
  const competitors = BUSINESSES.filter(({ kind }) => kind === 'roofing').toSorted(
    (a, b) => Number(b.google_rating) - Number(a.google_rating),
  )
  // Compares by identity, which works because filtering and sorting keep the same objects. A
  // business of another kind gives -1 + 1 = 0, which is falsy and selects the “isn’t a roofer”
  // text. Ridgeline Roofing, with 3.8 stars, comes out as number 6 of 9.
  const place = competitors.indexOf(business) + 1
  const { name, google_rating: stars, google_reviews: count, google_maps_url: page } = business
  const rating = stars
    ? `${stars} stars from ${formatCountWithNoun(Number(count), 'review')}`
    : 'no stars yet'
  const standing = place
    ? `It’s ranked number ${place} of ${competitors.length} roofers in Port Alder by rating:`
    : 'It isn’t a roofer. Here are your competitors:'
  return {
    steps: ['Searching the directory…'],
    text: `**${name}** has ${rating}. I can’t read the reviews from here, but you’ll find them [on its page](${page}).\n\n${standing}\n\n${competitors.map(formatBusinessWithRating).join('\n')}`,
    events: [createOpenPanelEvent(turn, 'market_intelligence')],
  }
}

const formatBusinessWithRating = ({
  name,
  google_rating: stars,
  google_reviews: count,
}: Business) =>
  `- **${name}**: ${stars ? `${stars} stars, ${formatCountWithNoun(Number(count), 'review')}` : 'no stars yet'}`

/**
 * Pairs a key of KINDS with the reason to contact that kind. The keys have to exist in KINDS,
 * since the reply takes its label from there.
 */
const REFERRAL_PARTNERS = [
  ['inspector', 'they find roof problems, and homeowners ask them who can fix them'],
  ['property_management', 'each one takes care of many roofs, year after year'],
  ['real_estate', 'sales often depend on a repair'],
  ['contractor', 'they need roofers for their projects'],
] as const

/**
 * Takes the world from the turn in which the user agreed, not from the one that searched. The
 * returned job id goes into the event, so that the app can tell which resource changed.
 */
function saveBusinessList({ world }: Turn, title: string, results: Business[]) {
  const { job_id } = world.use(marketIntelligence).saveBusinesses({ title, results })
  return {
    text: `I’ve saved the list “${title}” and started researching its businesses.`,
    events: [createResourceChangedEvent('market_intelligence', job_id)],
  }
}

function searchBusinesses(turn: Turn, businessKind = ''): Answer | null {
  const kinds = findBusinessKinds(businessKind)
  const matches = BUSINESSES.filter(({ kind }) => kinds.includes(kind))
  // Tests the whole message rather than `businessKind`, which can be the fixed phrase from the
  // skill above and wouldn’t mention an external service.
  if (matches.length === 0 || isAboutExternalService(turn.text)) return null
  // Keeps the matches and the title of this search until the user replies, so that agreeing saves
  // what was found here without searching again.
  const saveMatchingBusinesses = (nextTurn: Turn) =>
    saveBusinessList(nextTurn, capitalize(businessKind), matches)
  const rows = matches
    .slice(0, MAX)
    .map(({ name, address, phone }) =>
      [`- **${name}**: ${address}`, phone].filter(Boolean).join(', '),
    )
  const intro = `I found ${matches.length} in the Port Alder directory${matches.length > MAX ? `. Here are the first ${MAX}` : ''}:`
  const limits = 'The directory doesn’t show when businesses opened or how large they are.'
  const answer = addYesNoQuestion(
    {
      steps: ['Searching the directory…'],
      text: `${intro}\n\n${rows.join('\n')}\n\n${limits}`,
      events: [createOpenPanelEvent(turn, 'market_intelligence')],
    },
    'Should I save them as a list and research each one?',
    saveMatchingBusinesses,
  )
  // The word boundary accepts “save them” but not “saved lists”. Other commands give null.
  const saveMatchingBusinessesIfRequested = (nextTurn: Turn, wish: string) =>
    /^save\b/i.test(wish) ? saveMatchingBusinesses(nextTurn) : null
  // Copies `next` before setting the handler, because it already holds what addYesNoQuestion
  // prepared for a yes or no.
  return { ...answer, next: { ...answer.next, handleCommand: saveMatchingBusinessesIfRequested } }
}
