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
    'Looking around the web for this.',
    'I’m seeing what the web has on it.',
    'Checking what’s out there right now.',
    'Running a quick search online.',
  ],
  /* Spoken while the best search results are read. */
  V10: [
    'Reviewing the most relevant results…',
    'Reading through the best results.',
    'A few of these look promising — I’m going through them.',
    'Sorting the useful results from the rest.',
    'Taking a closer look at what came up.',
  ],
  /*
   * Spoken while the inbox is read. The third phrase is only used if new messages were fetched, and
   * the fifth if messages are being sorted or summarized.
   */
  V11: [
    'Checking your email…',
    'Taking a look through your inbox.',
    'I have your newest messages — reading them now.',
    'Going through your email for this.',
    'Scanning your inbox for what needs your attention.',
  ],
  /*
   * Spoken while the assistant checks the calendar. The fifth phrase mentions free time, so it's
   * only used for questions about availability.
   */
  V12: [
    'Checking your calendar…',
    'Looking at what’s on your schedule.',
    'Opening up your calendar.',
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
    'Looking in your documents for this.',
    'Finding the right page in your files.',
  ],
  V14: [
    'Reviewing the relevant information…',
    'Going through the details that matter.',
    'Reading up on the details.',
    'Looking at this more closely.',
    'Picking out what’s relevant here.',
  ],
  V15: [
    'Checking the relevant sources…',
    'Comparing what the sources say.',
    'Going through the sources one by one.',
    'Making sure the sources back this up.',
    'Reading the sources that fit best.',
  ],
  /* Spoken while the assistant thinks about the question. */
  V16: [
    'Giving that some thought.',
    'Let me think about that for a moment.',
    'Good question — I’m thinking it through.',
    'One moment while I think this over.',
    'Let me turn that over in my mind.',
  ],
  V17: [
    'Working on your request…',
    'I’m on it.',
    'Getting started on this now.',
    'Working on that for you.',
    'This is under way.',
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
    'Almost there — writing it down now.',
    'Your answer is taking shape.',
  ],
  /*
   * Spoken during a long wait. Only the first phrase is used, because the others may not be true,
   * such as "Not much longer now."
   */
  V20: [
    'Still working on it…',
    'This one takes a little longer.',
    'Still here, and still working.',
    'Thanks for waiting — I’m getting there.',
    'Not much longer now.',
  ],
  V23: [
    'Preparing findings…',
    'Getting the findings ready.',
    'Summing up what I found.',
    'Putting the findings in order.',
    'Shaping what I found into something useful.',
  ],
  V24: [
    'The first model’s struggling — switching to a backup…',
    'That model isn’t keeping up, so I’m handing over to another.',
    'Changing models to keep this moving.',
    'A backup model is taking over.',
    'One model got stuck — trying another.',
  ],
  V25: [
    'Choosing the right way to do this…',
    'Working out the best way to handle this.',
    'Picking the right approach.',
    'Finding the best route for your request.',
    'Deciding how to tackle this.',
  ],
  V26: [
    '{tool family} is done — building your answer…',
    '{tool family} is finished. I’m putting the answer together.',
    'That was {tool family}. Now for the answer.',
    '{tool family} gave me what I need — on to your answer.',
  ],
  /*
   * Spoken when a tool has found results. For a single result, `makeNounSingularAfterOne` changes
   * "1 results" to "1 result".
   */
  V27: [
    '{tool family} found {count} results — building your answer…',
    '{tool family} came back with {count} matches — going through them now.',
    '{tool family} turned up {count} items — I’m working them in.',
    '{tool family} brought {count} hits — picking out the best.',
    '{tool family} gave me {count} entries — putting them to use.',
  ],
  V28: [
    '{tool activity} is done.',
    'Finished with {tool activity}.',
    '{tool activity} went through.',
  ],
  V29: [
    '{tool activity} didn’t finish cleanly — I’m working around it.',
    '{tool activity} ran into trouble. I’ll carry on without it.',
    'There was a hitch with {tool activity}.',
    '{tool activity} didn’t quite work, so I’m trying another way.',
    'I couldn’t complete {tool activity}, but I’m going on.',
  ],
  V30: [
    'Looking this up.',
    'Let me look that up.',
    'I’m looking into it.',
    'Finding this out for you.',
    'Let me check on that.',
  ],
  V31: [
    'Starting with a small, focused search.',
    'First, a quick look at the evidence that matters most.',
    'I’ll begin with the few checks that count.',
    'Planning a short first round of research.',
    'Starting where the best evidence should be.',
  ],
  V32: [
    'Reviewing the evidence for gaps.',
    'Checking what’s still missing.',
    'Seeing whether this is enough to go on.',
    'Looking over the evidence before I go further.',
    'Weighing what I have so far.',
  ],
  V33: [
    'Turning the evidence into your answer.',
    'I have what I need — preparing your answer.',
    'Building the answer from what I found.',
    'Working the evidence into an answer.',
    'Now I’m making sense of it all for you.',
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
    '{search_count} searches, {source_count} sources and {data_call_count} data requests so far.',
    'So far: {search_count} searches. {source_count} sources. {data_call_count} data requests.',
    'Searches so far: {search_count}. Sources read: {source_count}. Data requests: {data_call_count}.',
    'I’ve searched {search_count} times, read {source_count} sources and asked for data {data_call_count} times.',
    'Count so far — searches: {search_count}, sources: {source_count}, data requests: {data_call_count}.',
  ],
  V37: [
    'This needs a fuller search — I’m building on what I have.',
    'There’s more to find, so I’ll keep searching.',
    'What I have is a good start. I’m digging deeper.',
    'I’m going further with what I’ve found so far.',
    'A fuller search will help — carrying on.',
  ],
  V38: [
    'This needs a broader search — I’m building on what I have.',
    'I’m widening the search a little.',
    'Casting a wider net now.',
    'Looking further afield for this.',
    'I’ll look in a few more places.',
  ],
  V39: [
    'I’ll do a focused check of the latest sources on {topic}.',
    'Got it — a close look at the newest sources on {topic}.',
    'Let me check the most current sources on {topic}.',
    'I’m going straight to the latest on {topic}.',
    'A focused look at what’s new on {topic} comes first.',
  ],
  V40: [
    'I’ll start with the best sources on {topic}, and go wider if need be.',
    'Got it — the strongest sources on {topic} first.',
    'First the sources that matter most for {topic}, then more if needed.',
    'I’m beginning with the most relevant sources on {topic}.',
    'Let me start small on {topic} and widen only if I must.',
  ],
  V41: [
    'I’ll check the main evidence on {topic} and bring it together.',
    'Got it — I’m covering the main points on {topic} for you.',
    'Let me gather the key evidence on {topic} into one answer.',
    'I’m looking at {topic} from each side that matters.',
    'One useful answer on {topic} is what I’m after — checking the evidence now.',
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
