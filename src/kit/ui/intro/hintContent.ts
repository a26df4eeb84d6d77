/**
 * Keeps the help texts of the tools in one constant table and derives the type of its keys from
 * it. Each entry is checked against the interface, yet keeps its own literal type, so a forgotten
 * field is a compile error while the exact keys stay known. The lists are readonly because the
 * table is declared as const, and mutable array types would reject it. ToolHint's own content type
 * also requires a tool, which the entries here don't carry, so one has to be added before an entry
 * can be passed to that component.
 */
export interface HintContent {
  /** What the tool is. */
  what: string
  /**
   * How to work with the tool, as one plain string. ToolHint puts such a text into a single
   * paragraph below “How to use it”, so tags written here would appear as characters. The type
   * only demands a string: leaving the field out fails to compile, but an empty one would pass and
   * leave the heading without a text. Names of controls such as Check Mail or “Embed Code” are
   * written out by hand, so renaming a control means changing its text here too. The entry for
   * email-inbox also states limits of the tool, which have to stay true when its behavior changes.
   */
  how: string
  /** Something to ask the assistant. */
  ask: string
  /** How to create the access details that the tool asks for. */
  setup?: readonly { vendor: string; steps: readonly string[] }[]
}

/** What a tool answers to "How does this work?". */
export const TOOL_HINT_CONTENT = {
  calendar: {
    what: 'All your calendars in one view: the ones you connect and those you keep here.',
    how: 'Choose which calendars to show, and press a day or an hour to add an event. Events of connected calendars are changed in their own app.',
    ask: '“Find an hour with Dana next week and put it in my calendar.”',
  },
  'my-files': {
    what: 'Everything that you have uploaded and everything that Quorvin has made for you.',
    how: 'Search by name or by what a file is about, press it to look inside, and attach it to a message to work with it.',
    ask: '“Find the Harbor Street quote and make it two pages shorter.”',
  },
  'daily-tasks': {
    what: 'Your own list for the day. Quorvin reads it too, so it knows what you still have to do.',
    how: 'Type a task, choose how much it matters and press Enter. Check it off when it is done.',
    ask: '“Add a high priority task: call Dana about the roof.”',
  },
  'email-inbox': {
    what: 'Reviews of your mailboxes. Check Mail reads a bounded number of the newest unread messages, or looks for what you name, and keeps the findings as a report until you delete it. The messages themselves are kept for a while only, and may be fetched from the mailbox again. Questions in the chat are answered from the latest saved report.',
    how: 'Choose an account and press Check Mail. Advanced options hold for that one check: names, addresses, subjects, dates and folders use the mailbox’s own search, a topic or description needs the messages to be read, and filled fields combine. Read and unread mail is searched unless you choose otherwise, and what could not be verified is never shown as a match. Without them the folders count that you have chosen in My Profile → Communications. Check Mail never sends, moves, deletes or marks mail read. Any review can be stopped, after the request in flight. Archive and Delete concern the saved report alone.',
    ask: '“What needs my attention in the office inbox?”',
  },
  goals: {
    what: 'What you want to reach, with a number or steps that show how far you are.',
    how: 'Create a goal, choose how to measure it, and add a reading or a note when something has changed.',
    ask: '“How am I doing with my goal of ten new customers?”',
  },
  plans: {
    what: 'Places for undertakings of any size: steps, notes, dates and a log of what has happened.',
    how: 'Create a plan, or describe one and let Quorvin draft it. Open an entry to add details or to check it off.',
    ask: '“Draft a plan for opening a second location this fall.”',
  },
  reminders: {
    what: 'Messages to your later self, once or again and again.',
    how: 'Add a reminder with its time and where it should reach you. Those that were delivered have a list of their own.',
    ask: '“Remind me every Friday at four to send the invoices.”',
  },
  'meeting-notes': {
    what: 'Recordings of your meetings, with a transcript, a summary and the next steps.',
    how: 'Record here or upload a file. Name the speakers once, then read or export the notes.',
    ask: '“What did we promise the Miltons in our last meeting?”',
  },
  'time-tracking': {
    what: 'Hours by person, project and kind of work.',
    how: 'Start the timer when you begin and stop it when you are done, or add the hours later.',
    ask: '“How many hours went into the Harbor Street job so far?”',
  },
  budgeting: {
    what: 'Your expenses with their receipts, sorted by category, project and month.',
    how: 'Photograph a receipt, forward it by email or type it in. Check what was read, then export the month or submit it.',
    ask: '“What did we spend on fuel in November?”',
  },
  purchasing: {
    what: 'What your team needs to buy, what is on its way and what has arrived.',
    how: 'Add an item with its amount, mark it as ordered with the price, and receive it when it is there.',
    ask: '“Put two pallets of shingles on the list for next week.”',
  },
  'market-intelligence': {
    what: 'Research about customers, competitors and places, with its sources.',
    how: 'Choose what you want to know, name a kind of business and an area, and save what is worth keeping.',
    ask: '“Find property managers near us who look after more than ten buildings.”',
  },
  'my-profile': {
    what: 'What Quorvin knows about you, and what it may do for you.',
    how: 'Fill in what helps it to help you. Connect your mailbox and calendar here, and choose what you want to hear about.',
    ask: '“What do you know about me, and where did you get it?”',
  },
  'report-a-bug': {
    what: 'What people in this account have reported, from “Report a Bug” in the tools menu or from the chat.',
    how: 'Open a report to read it, set its status and keep notes that only administrators see. To report something yourself, say what you did, what you expected and what happened instead.',
    ask: '“Something went wrong with my last upload. Help me report it.”',
  },
  routines: {
    what: 'Tasks that Quorvin does on its own, on a schedule or when something happens.',
    how: 'Describe the task in plain words, choose when it runs, and read what each run has found.',
    ask: '“Every Monday morning, list the quotes that run out this week.”',
  },
  'my-company': {
    what: 'The facts about your business that Quorvin answers from: services, prices, hours, people and policies.',
    how: 'Go through the tabs and fill in what customers ask about. What is missing here, Quorvin can’t tell them.',
    ask: '“What would you tell a customer about our warranty?”',
  },
  'company-manager': {
    what: 'The companies that you work with or look after, each with its own profile.',
    how: 'Search or filter the list, open a company to read its profile, and edit it to keep it current.',
    ask: '“Add Milton Bakery as a client company.”',
  },
  'project-manager': {
    what: 'Your projects with their people, dates, files and notes.',
    how: 'Open a project to see where it stands. Start conversations in it, so that Quorvin knows what they are about.',
    ask: '“Which projects are due this month, and what is missing?”',
  },
  'service-requests': {
    what: 'What your customers have asked for, from calls, emails, messages and your website.',
    how: 'Open a request to see its history, answer it or close it.',
    ask: '“Which requests have waited for more than a day?”',
  },
  'contact-manager': {
    what: 'The people you do business with, and your notes about them. They are neither staff accounts nor your own profile.',
    how: 'Search for a name, a company or a number. Open a contact to see what you have shared, or import a whole list. In the chat Quorvin can list, find, create and update contacts.',
    ask: '“Who at Milton Bakery decides about the gutters?”',
  },
  'website-manager': {
    what: 'Your websites: pages, posts and events, connected or hosted here.',
    how: 'Choose a website and what you want to change. You always see the result before it is published.',
    ask: '“Put our new opening hours on the website.”',
  },
  'website-chats': {
    what: 'What visitors have asked on your website, and what Quorvin answered.',
    how: 'Read a conversation, note who will call back, and see which questions come again. “Embed Code” puts the chat onto your own pages.',
    ask: '“What did visitors ask most this week?”',
  },
  'user-manager': {
    what: 'Everyone who can sign in to this account, with what they may see and do.',
    how: 'Create accounts, change roles and decide about access here. In the chat Quorvin can tell you about the users that you may see, but it changes none of them.',
    ask: '“How many active staff users do we have?” or “Who is waiting for approval?”',
  },
  'finance-desk': {
    what: 'News and approvals from the accounting and payment services that you connect.',
    how: 'Go through what needs attention first. Approve, dismiss, or ask for details before you decide.',
    ask: '“Which invoices are more than 30 days late?”',
  },
  'commerce-desk': {
    what: 'Orders, stock, customers and payouts of your online store.',
    how: 'Connect a store with its own access details, then look at what needs attention or ask about an order.',
    ask: '“Which products will run out before the weekend?”',
    setup: [
      {
        vendor: 'Shopify',
        steps: [
          'Sign in to your Shopify admin as the store’s owner.',
          'Open Settings, then “Apps and sales channels”, then “Develop apps”.',
          'Create an app and name it Quorvin.',
          'Paste one of the scope lists from the connection card into the app’s scopes, and save.',
          'Install the app in your store.',
          'Copy its client ID and client secret, or its access token.',
          'Enter them in the connection card along with your store’s myshopify.com address.',
        ],
      },
      {
        vendor: 'WooCommerce',
        steps: [
          'In your WordPress admin open WooCommerce, then Settings, then Advanced, then “REST API”.',
          'Add a key for an administrator, with permission to read and write.',
          'Copy the consumer key and the consumer secret: they are shown only once.',
          'Enter them in the connection card along with your store’s address.',
        ],
      },
    ],
  },
  newsletters: {
    what: 'Newsletters from the idea to the numbers, through the mailing service that you connect.',
    how: 'Plan a series or a single issue, read and approve what Quorvin has written, and see how it was received.',
    ask: '“Write this month’s newsletter about getting gutters ready for winter.”',
  },
  campaigns: {
    what: 'Everything that belongs to one marketing idea: the brief, its pieces and their results.',
    how: 'Start with the brief. Then make the pieces one by one, take them to your advertising tools, and bring in the reports of your ads.',
    ask: '“Plan a spring campaign for our existing customers.”',
  },
} as const satisfies Record<string, HintContent>

/**
 * The union of the table's keys, such as 'goals' or 'my-files', which grows with each entry that
 * is added. This works because the table uses satisfies: an annotation as Record<string,
 * HintContent> would widen the keys to string, and a misspelled tool would then be accepted. An
 * entry looked up with a HintTool has a union type in which only commerce-desk has a setup, so
 * assign it to HintContent before reading that field. The keys aren't interchangeable with
 * WelcomeTool: this table says 'daily-tasks' where the welcome texts say daily_tasks.
 */
export type HintTool = keyof typeof TOOL_HINT_CONTENT
