/**
 * Types of progress steps, each with the key of its phrases. Browsers store which phrase comes next
 * by this key, so the keys can't change.
 */
export const GROUP_KEYS = {
  searchingWeb: 'V09',
  readingSearchResults: 'V10',
  email: 'V11',
  calendar: 'V12',
  documents: 'V13',
  information: 'V14',
  sources: 'V15',
  thinking: 'V16',
  working: 'V17',
  combining: 'V18',
  writing: 'V19',
  longWait: 'V20',
  preparingFindings: 'V23',
  switchingModel: 'V24',
  choosingApproach: 'V25',
  toolDone: 'V26',
  toolResults: 'V27',
  toolStepDone: 'V28',
  toolStepFailed: 'V29',
  lookingUp: 'V30',
  planningResearch: 'V31',
  reviewingEvidence: 'V32',
  preparingAnswer: 'V33',
  searchQuery: 'V34',
  dataTool: 'V35',
  summary: 'V36',
  deeperSearch: 'V37',
  broaderSearch: 'V38',
  focusedPlan: 'V39',
  gradualPlan: 'V40',
  broadPlan: 'V41',
} as const

/**
 * Progress messages that are spoken while the assistant is working. The phrases of a group are used
 * in turn. Their order and number matter, because browsers store the index of the next one.
 */
export const CUE_PHRASES: Readonly<Record<string, readonly string[]>> = {
  /* Spoken during a web search. */
  [GROUP_KEYS.searchingWeb]: [
    'Searching the web…',
    'Looking for this online.',
    'Seeing what I can find online.',
    'Checking what’s out there right now.',
    'Running a quick online search.',
  ],
  /* Spoken while the best search results are read. */
  [GROUP_KEYS.readingSearchResults]: [
    'Reviewing the most relevant results…',
    'Reading through the best results.',
    'A few of these look promising — going through them now.',
    'Picking out the most useful results.',
    'Taking a closer look at what came up.',
  ],
  /* Spoken while the inbox is read. */
  [GROUP_KEYS.email]: [
    'Checking your email…',
    'Looking through your inbox.',
    'I’ve got your latest messages — reading them now.',
    'Looking for this in your email.',
    'Checking your inbox for anything that needs your attention.',
  ],
  /* Spoken while the assistant checks the calendar. */
  [GROUP_KEYS.calendar]: [
    'Checking your calendar…',
    'Looking at your schedule.',
    'Pulling up your calendar.',
    'Seeing what you have planned.',
    'Looking for a time when you’re free.',
  ],
  /* Spoken while the user's documents are read. */
  [GROUP_KEYS.documents]: [
    'Reviewing your documents…',
    'Reading through your files.',
    'Going over the documents you shared.',
    'Looking for this in your documents.',
    'Finding the right page in your files.',
  ],
  [GROUP_KEYS.information]: [
    'Reviewing the relevant information…',
    'Going over the key details.',
    'Reading up on the details.',
    'Taking a closer look at this.',
    'Picking out what’s relevant.',
  ],
  [GROUP_KEYS.sources]: [
    'Checking the relevant sources…',
    'Comparing what the sources say.',
    'Going through the sources one by one.',
    'Making sure the sources back this up.',
    'Reading the most relevant sources.',
  ],
  /* Spoken while the assistant thinks about the question. */
  [GROUP_KEYS.thinking]: [
    'Giving that some thought.',
    'Let me think about that for a moment.',
    'Good question — let me think it through.',
    'One moment while I think this over.',
    'Let me mull that over.',
  ],
  [GROUP_KEYS.working]: [
    'Working on your request…',
    'I’m on it.',
    'Getting started on this now.',
    'Working on that for you.',
    'It’s underway.',
  ],
  [GROUP_KEYS.combining]: [
    'Pulling the pieces together…',
    'Putting everything together now.',
    'The pieces are falling into place.',
    'Bringing it all together for you.',
    'Lining everything up.',
  ],
  [GROUP_KEYS.writing]: [
    'Writing it up now…',
    'Putting it into words.',
    'I’m writing your answer.',
    'Almost there — writing it up now.',
    'Your answer is taking shape.',
  ],
  /* Spoken during a long wait. */
  [GROUP_KEYS.longWait]: [
    'Still working on it…',
    'This one’s taking a little longer.',
    'Still here, still working on it.',
    'Thanks for waiting — I’m getting there.',
    'Not much longer now.',
  ],
  [GROUP_KEYS.preparingFindings]: [
    'Preparing findings…',
    'Getting my findings ready.',
    'Summing up what I found.',
    'Organizing what I found.',
    'Turning what I found into something useful.',
  ],
  [GROUP_KEYS.switchingModel]: [
    'The first model’s struggling — switching to a backup…',
    'That model isn’t keeping up, so I’m switching to another one.',
    'Switching models to keep things moving.',
    'A backup model is taking over.',
    'One model got stuck — trying another.',
  ],
  [GROUP_KEYS.choosingApproach]: [
    'Choosing the best way to do this…',
    'Figuring out how to handle this.',
    'Picking the right approach.',
    'Planning my next steps.',
    'Deciding how to tackle this.',
  ],
  [GROUP_KEYS.toolDone]: [
    '{tool family} is done — writing your answer…',
    '{tool family} is done. Putting your answer together now.',
    'Finished with {tool family}. Now for your answer.',
    'I got what I need from {tool family} — on to your answer.',
    '{tool family} has what I need — writing your answer now.',
  ],
  /*
   * Spoken when a tool has found results. For a single result, `makeNounSingularAfterOne` changes
   * "1 results" to "1 result".
   */
  [GROUP_KEYS.toolResults]: [
    '{tool family} found {count} results — writing your answer…',
    '{tool family} came back with {count} matches — taking a look now.',
    '{tool family} turned up {count} items — working on your answer.',
    '{tool family} returned {count} hits — taking a closer look.',
    '{tool family} gave me {count} entries — putting your answer together.',
  ],
  [GROUP_KEYS.toolStepDone]: [
    '{tool activity} is done.',
    'Finished with {tool activity}.',
    '{tool activity} went through.',
  ],
  [GROUP_KEYS.toolStepFailed]: [
    '{tool activity} hit a snag — I’m working around it.',
    '{tool activity} ran into a problem. I’ll keep going without it.',
    'There was a problem with {tool activity}.',
    '{tool activity} didn’t quite work, so I’m trying another way.',
    'I couldn’t finish {tool activity}, but I’m moving on.',
  ],
  [GROUP_KEYS.lookingUp]: [
    'Looking this up.',
    'Let me look that up.',
    'I’m looking into it.',
    'Finding out for you.',
    'Let me check on that.',
  ],
  [GROUP_KEYS.planningResearch]: [
    'Starting with a quick, focused search.',
    'First, a quick look at what matters most.',
    'I’ll start with a few key checks.',
    'Planning a quick first round of research.',
    'Starting with the most promising sources.',
  ],
  [GROUP_KEYS.reviewingEvidence]: [
    'Reviewing the evidence for gaps.',
    'Checking what’s still missing.',
    'Seeing if I have enough to go on.',
    'Reviewing what I have before going further.',
    'Weighing what I have so far.',
  ],
  [GROUP_KEYS.preparingAnswer]: [
    'Turning what I found into an answer.',
    'I have what I need — preparing your answer.',
    'Putting your answer together.',
    'Writing up what I found.',
    'Making sense of everything I found.',
  ],
  [GROUP_KEYS.searchQuery]: [
    'Searching for {query}.',
    'Looking up {query}.',
    'Seeing what I can find on {query}.',
    'Checking the web for {query}.',
    'Now searching for {query}.',
  ],
  [GROUP_KEYS.dataTool]: [
    'Asking {data tool name}…',
    'Getting the numbers from {data tool name}.',
    'Looking in {data tool name}.',
    'Checking {data tool name} for this.',
    'Pulling this from {data tool name}.',
  ],
  /* Spoken as a summary of the work so far. */
  [GROUP_KEYS.summary]: [
    '{search_count} searches, {source_count} sources, and {data_call_count} data requests so far.',
    'So far: {search_count} searches, {source_count} sources, and {data_call_count} data requests.',
    'Searches so far: {search_count}. Sources read: {source_count}. Data requests: {data_call_count}.',
    'I’ve run {search_count} searches, read {source_count} sources, and made {data_call_count} data requests.',
    'Progress so far — searches: {search_count}, sources: {source_count}, data requests: {data_call_count}.',
  ],
  [GROUP_KEYS.deeperSearch]: [
    'This needs a deeper search — building on what I have so far.',
    'There’s more to find, so I’ll keep searching.',
    'I’m off to a good start. Digging deeper.',
    'Taking what I’ve found a step further.',
    'A deeper search will help, so I’ll keep going.',
  ],
  [GROUP_KEYS.broaderSearch]: [
    'This needs a broader search — building on what I have so far.',
    'Broadening the search a bit.',
    'Casting a wider net.',
    'Expanding my search.',
    'I’ll look in a few more places.',
  ],
  [GROUP_KEYS.focusedPlan]: [
    'I’ll do a focused check of the latest sources on {topic}.',
    'Got it — taking a close look at the latest sources on {topic}.',
    'Let me check the latest sources on {topic}.',
    'I’m going straight to the latest on {topic}.',
    'First, a focused look at what’s new on {topic}.',
  ],
  [GROUP_KEYS.gradualPlan]: [
    'I’ll start with the best sources on {topic} and look further if needed.',
    'Got it — starting with the strongest sources on {topic}.',
    'I’ll check the key sources on {topic} first, then others if needed.',
    'I’m starting with the most relevant sources on {topic}.',
    'I’ll start small on {topic} and broaden my search only if needed.',
  ],
  [GROUP_KEYS.broadPlan]: [
    'I’ll check the main sources on {topic} and pull everything together.',
    'Got it — covering the main points on {topic} for you.',
    'Let me pull the key facts on {topic} into one answer.',
    'I’m looking at {topic} from a few different angles.',
    'I’m checking the facts on {topic} so I can give you one clear answer.',
  ],
}

/** Groups of which only one phrase is used. */
export const ONLY_PHRASES: Readonly<Record<string, string>> = {
  // The other phrases may not be true, such as "Not much longer now."
  [GROUP_KEYS.longWait]: 'Still working on it…',
  // The other phrases don't fit a count of 1.
  [GROUP_KEYS.summary]:
    'Searches so far: {search_count}. Sources read: {source_count}. Data requests: {data_call_count}.',
}

/**
 * Some of the phrases above are only true for certain progress steps. The status of the step has to
 * match this.
 */
export const REQUIRED_STATUSES: Readonly<Record<string, RegExp>> = {
  'I’ve got your latest messages — reading them now.': /^Fetched the newest /,
  'Checking your inbox for anything that needs your attention.':
    /^(Applying your sender rules|Classifying |Summarizing )/,
  'Looking for a time when you’re free.': /availability/i,
  'Going over the documents you shared.': /uploaded|shared/,
}

/** The service acknowledges a question with these phrases before it starts working. */
export const ACKNOWLEDGEMENT_PHRASES: ReadonlySet<string> = new Set([
  'Let me give that some thought.',
  'Let me think that through.',
  'Let’s work through that.',
  'Thinking that over.',
  'Let me consider that.',
  'Putting that together.',
  'Working through that now.',
  'All right, let me think about that.',
])
