/**
 * Progress messages that are spoken while the assistant is working, in groups by type of progress
 * step. The phrases of a group are used in turn. Their order matters, because `classify.ts`
 * excludes some by index. Browsers store the current position by the name of the group, so groups
 * can't be renamed.
 */
export const CUE_PHRASES: Readonly<Record<string, readonly string[]>> = {
  /* Spoken during a web search. */
  V09: [
    'Searching the web…',
    'Looking for this online.',
    'Seeing what I can find online.',
    'Checking what’s out there right now.',
    'Running a quick online search.',
  ],
  /* Spoken while the best search results are read. */
  V10: [
    'Reviewing the most relevant results…',
    'Reading through the best results.',
    'A few of these look promising — going through them now.',
    'Picking out the most useful results.',
    'Taking a closer look at what came up.',
  ],
  /*
   * Spoken while the inbox is read. The third phrase is only used if new messages were fetched, and
   * the fifth if messages are being sorted or summarized.
   */
  V11: [
    'Checking your email…',
    'Looking through your inbox.',
    'I’ve got your latest messages — reading them now.',
    'Looking for this in your email.',
    'Checking your inbox for anything that needs your attention.',
  ],
  /*
   * Spoken while the assistant checks the calendar. The fifth phrase mentions free time, so it's
   * only used for questions about availability.
   */
  V12: [
    'Checking your calendar…',
    'Looking at your schedule.',
    'Pulling up your calendar.',
    'Seeing what you have planned.',
    'Looking for a time when you’re free.',
  ],
  /*
   * Spoken while the user's documents are read. The third phrase is only used for documents that
   * were shared in the conversation.
   */
  V13: [
    'Reviewing your documents…',
    'Reading through your files.',
    'Going over the documents you shared.',
    'Looking for this in your documents.',
    'Finding the right page in your files.',
  ],
  V14: [
    'Reviewing the relevant information…',
    'Going over the key details.',
    'Reading up on the details.',
    'Taking a closer look at this.',
    'Picking out what’s relevant.',
  ],
  V15: [
    'Checking the relevant sources…',
    'Comparing what the sources say.',
    'Going through the sources one by one.',
    'Making sure the sources back this up.',
    'Reading the most relevant sources.',
  ],
  /* Spoken while the assistant thinks about the question. */
  V16: [
    'Giving that some thought.',
    'Let me think about that for a moment.',
    'Good question — let me think it through.',
    'One moment while I think this over.',
    'Let me mull that over.',
  ],
  V17: [
    'Working on your request…',
    'I’m on it.',
    'Getting started on this now.',
    'Working on that for you.',
    'It’s underway.',
  ],
  V18: [
    'Pulling the pieces together…',
    'Putting everything together now.',
    'The pieces are falling into place.',
    'Bringing it all together for you.',
    'Lining everything up.',
  ],
  V19: [
    'Writing it up now…',
    'Putting it into words.',
    'I’m writing your answer.',
    'Almost there — writing it up now.',
    'Your answer is taking shape.',
  ],
  /*
   * Spoken during a long wait. Only the first phrase is used, because the others may not be true,
   * such as "Not much longer now."
   */
  V20: [
    'Still working on it…',
    'This one’s taking a little longer.',
    'Still here, still working on it.',
    'Thanks for waiting — I’m getting there.',
    'Not much longer now.',
  ],
  V23: [
    'Preparing findings…',
    'Getting my findings ready.',
    'Summing up what I found.',
    'Organizing what I found.',
    'Turning what I found into something useful.',
  ],
  V24: [
    'The first model’s struggling — switching to a backup…',
    'That model isn’t keeping up, so I’m switching to another one.',
    'Switching models to keep things moving.',
    'A backup model is taking over.',
    'One model got stuck — trying another.',
  ],
  V25: [
    'Choosing the best way to do this…',
    'Figuring out how to handle this.',
    'Picking the right approach.',
    'Planning my next steps.',
    'Deciding how to tackle this.',
  ],
  V26: [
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
  V27: [
    '{tool family} found {count} results — writing your answer…',
    '{tool family} came back with {count} matches — taking a look now.',
    '{tool family} turned up {count} items — working on your answer.',
    '{tool family} returned {count} hits — taking a closer look.',
    '{tool family} gave me {count} entries — putting your answer together.',
  ],
  V28: [
    '{tool activity} is done.',
    'Finished with {tool activity}.',
    '{tool activity} went through.',
  ],
  V29: [
    '{tool activity} hit a snag — I’m working around it.',
    '{tool activity} ran into a problem. I’ll keep going without it.',
    'There was a problem with {tool activity}.',
    '{tool activity} didn’t quite work, so I’m trying another way.',
    'I couldn’t finish {tool activity}, but I’m moving on.',
  ],
  V30: [
    'Looking this up.',
    'Let me look that up.',
    'I’m looking into it.',
    'Finding out for you.',
    'Let me check on that.',
  ],
  V31: [
    'Starting with a quick, focused search.',
    'First, a quick look at what matters most.',
    'I’ll start with a few key checks.',
    'Planning a quick first round of research.',
    'Starting with the most promising sources.',
  ],
  V32: [
    'Reviewing the evidence for gaps.',
    'Checking what’s still missing.',
    'Seeing if I have enough to go on.',
    'Reviewing what I have before going further.',
    'Weighing what I have so far.',
  ],
  V33: [
    'Turning what I found into an answer.',
    'I have what I need — preparing your answer.',
    'Putting your answer together.',
    'Writing up what I found.',
    'Making sense of everything I found.',
  ],
  V34: [
    'Searching for {query}.',
    'Looking up {query}.',
    'Seeing what I can find on {query}.',
    'Checking the web for {query}.',
    'Now searching for {query}.',
  ],
  V35: [
    'Asking {data tool name}…',
    'Getting the numbers from {data tool name}.',
    'Looking in {data tool name}.',
    'Checking {data tool name} for this.',
    'Pulling this from {data tool name}.',
  ],
  /*
   * Spoken as a summary of the work so far. `classify.ts` only selects the third phrase, which also
   * fits a count of 1.
   */
  V36: [
    '{search_count} searches, {source_count} sources, and {data_call_count} data requests so far.',
    'So far: {search_count} searches, {source_count} sources, and {data_call_count} data requests.',
    'Searches so far: {search_count}. Sources read: {source_count}. Data requests: {data_call_count}.',
    'I’ve run {search_count} searches, read {source_count} sources, and made {data_call_count} data requests.',
    'Progress so far — searches: {search_count}, sources: {source_count}, data requests: {data_call_count}.',
  ],
  V37: [
    'This needs a deeper search — building on what I have so far.',
    'There’s more to find, so I’ll keep searching.',
    'I’m off to a good start. Digging deeper.',
    'Taking what I’ve found a step further.',
    'A deeper search will help, so I’ll keep going.',
  ],
  V38: [
    'This needs a broader search — building on what I have so far.',
    'Broadening the search a bit.',
    'Casting a wider net.',
    'Expanding my search.',
    'I’ll look in a few more places.',
  ],
  V39: [
    'I’ll do a focused check of the latest sources on {topic}.',
    'Got it — taking a close look at the latest sources on {topic}.',
    'Let me check the latest sources on {topic}.',
    'I’m going straight to the latest on {topic}.',
    'First, a focused look at what’s new on {topic}.',
  ],
  V40: [
    'I’ll start with the best sources on {topic} and look further if needed.',
    'Got it — starting with the strongest sources on {topic}.',
    'I’ll check the key sources on {topic} first, then others if needed.',
    'I’m starting with the most relevant sources on {topic}.',
    'I’ll start small on {topic} and broaden my search only if needed.',
  ],
  V41: [
    'I’ll check the main sources on {topic} and pull everything together.',
    'Got it — covering the main points on {topic} for you.',
    'Let me pull the key facts on {topic} into one answer.',
    'I’m looking at {topic} from a few different angles.',
    'I’m checking the facts on {topic} so I can give you one clear answer.',
  ],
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
