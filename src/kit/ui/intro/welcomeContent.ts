/**
 * Keeps the texts that introduce tools without records, as one constant table with a type derived
 * from its keys. Entries are checked against the interface but keep their literal types, and two
 * constants above the table hold the steps and the label that several entries share. The key type
 * leads on to the table of hero images, which must have a picture for each key. ToolWelcome's own
 * content type also asks for a tool and a picture, so an entry has to be joined with both before
 * it can be shown.
 */
export interface WelcomeContent {
  /** The tool's short name. */
  label: string
  /** What it promises, in one line. */
  title: string
  /**
   * What the tool does, in one or two sentences. ToolWelcome doesn't place it next to the title
   * but in a popover whose heading is “About” and the label, such as “About Goals”. On phones the
   * steps, examples and note follow it in that same popover, so the text should read well as their
   * opening. It is rendered as one paragraph of plain text, and tags would appear as characters.
   * The entries company_documents, document_templates and document_artwork each hold their own
   * copy of the same description, unlike their shared steps, so a change of wording has to be made
   * three times.
   */
  description: string
  /** Three, each with a title and a text. */
  steps: readonly (readonly [title: string, text: string])[]
  /** Requests to the assistant to start with. */
  examples?: readonly string[]
  /**
   * A last remark, shown below the steps and examples. ToolWelcome leaves out the paragraph when
   * there is none, so an entry without a remark simply omits the field. Many of these lines tell
   * users what to count on, for example that refunds and stock changes wait for confirmation, or
   * that importing a list contacts nobody. Check the behavior of the tool before changing such a
   * sentence, and the sentence when changing the behavior. Since the entries keep their literal
   * types, an entry looked up by a WelcomeTool has to be widened to WelcomeContent before this
   * field can be read.
   */
  note?: string
}

/** What a tool says in the place of its first record. */
const DOCUMENT_STEPS = [
  [
    'Choose a starting point',
    'Choose a starter, or upload a PDF or Word document for Quorvin to turn into an editable template.',
  ],
  [
    'Add details & your style',
    'Quorvin approximates your imported layout and style. Adjust anything, then fill in the customer and pricing.',
  ],
  ['Review every page', 'Create the document, then review the saved result before sharing.'],
] as const

/**
 * The label of six entries, from media to cad, so that they appear as parts of one workspace.
 * ToolWelcome uses a label three times: as the small line above the title, in the popover's
 * heading (“About Your creative workspace”) and in the section's accessible name (“Your creative
 * workspace introduction”). A new wording has to fit all three. As the label is the same for all
 * six, only their titles and texts tell these tools apart. The constant has to stay above the
 * table, which reads it while the module loads.
 */
const CREATIVE = 'Your creative workspace'

/**
 * The order of steps matters, because ToolWelcome numbers them by position: for goals, “Name it”
 * gets 1, “Measure it” 2 and “Check in” 3. Titles of steps, and the example texts, also serve as
 * React keys, so they must differ within an entry. The type checks that each step is a pair but
 * not that there are three. Here as const makes the inner arrays pairs instead of string[], but it
 * doesn't reach into a constant that is merely referred to, which is why DOCUMENT_STEPS has an as
 * const of its own.
 */
export const TOOL_WELCOME_CONTENT = {
  goals: {
    label: 'Goals',
    title: 'Decide where this is going',
    description:
      'A goal has a number and a day. Quorvin keeps count with you and says when you fall behind.',
    steps: [
      ['Name it', 'Say in a few words what will be different.'],
      ['Measure it', 'Choose a number or the steps that show how far you are.'],
      ['Check in', 'Add a reading now and then, or let Quorvin ask you for one.'],
    ],
    examples: [
      'Win ten new customers by June',
      'Answer every quote request within a day',
      'Save $20,000 for a second van',
      'Train two people to lead a crew',
    ],
  },
  market_leads: {
    label: 'Find Leads',
    title: 'Find the businesses you want to work for',
    description:
      'Name a kind of business and a place. Quorvin lists who is there, with addresses, phone numbers and websites.',
    steps: [
      ['Say who and where', 'A trade, a city, a radius on the map.'],
      ['Look through the list', 'Open a business to learn more, and drop those that don’t fit.'],
      ['Keep the good ones', 'Save them to your research, your contacts or the lead tracker.'],
    ],
    examples: [
      'Property managers in Portland',
      'Restaurants within 10 miles that opened this year',
    ],
  },
  market_competitors: {
    label: 'Competitors',
    title: 'Know who else your customers call',
    description: 'See who offers the same near you, how they are rated and what they promise.',
    steps: [
      ['Name your trade', 'And the place that you work in.'],
      ['Compare', 'Ratings, services and websites stand side by side.'],
      ['Look closer', 'Ask for a deep dive into those that matter.'],
    ],
  },
  market_report: {
    label: 'Market Report',
    title: 'Get to know a place before you go there',
    description:
      'A report brings together who lives and works in an area, what they spend and who serves them already.',
    steps: [
      ['Choose an area', 'A city, a neighborhood or a ZIP code.'],
      ['Say what you offer', 'The report looks at the place with your business in mind.'],
      ['Read and keep it', 'It stays under All Saved Research, to come back to or to share.'],
    ],
    note: 'Numbers come from public sources and can be some months old.',
  },
  market_import: {
    label: 'Import',
    title: 'Bring the list that you already have',
    description: 'A spreadsheet of businesses or people becomes a list that you can research.',
    steps: [
      ['Choose the file', 'A .csv or .txt file with a line for each business.'],
      ['Check the columns', 'Quorvin says what it has recognized; change what is wrong.'],
      ['Research it', 'Fill in what is missing, then save the list.'],
    ],
    note: 'Nobody on the list is contacted by importing it.',
  },
  market_saved_leads: {
    label: 'My Research · Leads',
    title: 'Your lead lists live here',
    description: 'Each search that you save keeps its businesses, notes and people in one list.',
    steps: [
      ['Search', 'Look for businesses under Find Leads.'],
      ['Save', 'Keep the results as a list with a name.'],
      ['Come back', 'Refresh a list, export it or turn its people into contacts.'],
    ],
  },
  market_saved_competitors: {
    label: 'My Research · Competitors',
    title: 'Keep an eye on the others',
    description: 'Saved competitor searches stay here, so that you see what has changed since.',
    steps: [
      ['Search', 'Look around under Competitors.'],
      ['Save', 'Keep the ones worth watching.'],
      ['Compare again', 'Refresh the list before you change a price or a promise.'],
    ],
  },
  market_saved_reports: {
    label: 'My Research · Market Reports',
    title: 'Every place that you have looked into',
    description: 'Finished market reports are kept here, ready to be read, shared and compared.',
    steps: [
      ['Create a report', 'Choose an area under Market Report.'],
      ['Read it', 'Start with the summary, then go into the numbers.'],
      ['Use it', 'Ask Quorvin to build a plan or a campaign on it.'],
    ],
  },
  market_saved_plans: {
    label: 'My Research · Business Plans',
    title: 'Plans that stand on your research',
    description: 'Business plans that Quorvin writes from your market research are kept here.',
    steps: [
      ['Research first', 'A market report gives the plan its facts.'],
      ['Ask for a plan', 'Tell Quorvin what you want to start or to grow.'],
      ['Work with it', 'Read it here, share it, and ask for changes in the chat.'],
    ],
  },
  service: {
    label: 'Service Requests',
    title: 'Every request in one place',
    description:
      'Calls, emails, messages and website chats from your customers arrive here, each with what they need and what was promised.',
    steps: [
      ['They arrive', 'From every channel that you connect.'],
      ['You answer', 'Take one over, or let Quorvin prepare the reply.'],
      ['It is done', 'Close it, and its history stays with the customer.'],
    ],
  },
  plans: {
    label: 'Plans',
    title: 'Turn an intention into next steps',
    description:
      'A plan holds everything that belongs to an undertaking: steps, notes, dates and what you log along the way.',
    steps: [
      ['Start with a sentence', 'Say what you want to get done; Quorvin can draft the rest.'],
      ['Put it in order', 'Group the steps, and give dates to those that need one.'],
      ['Log what happens', 'Check steps off and write down what you learn.'],
    ],
    examples: [
      'Open a second location',
      'Get the shop ready for winter',
      'A training plan for new hires',
      'Meals for a busy week',
      'Renovate the office over the summer',
    ],
  },
  meetings: {
    label: 'Meeting Notes',
    title: 'Listen now, have the notes later',
    description:
      'Record a meeting or upload a recording. Quorvin writes down who said what, what was decided and who does what next.',
    steps: [
      ['Record or upload', 'Start here on your device, or bring an audio file.'],
      ['Name the speakers', 'Once, so that the transcript reads well.'],
      ['Use the notes', 'Read the summary, or export it for the others.'],
    ],
    note: 'Ask everyone in the room before you record. In many places the law wants it.',
  },
  projects: {
    label: 'Project Manager',
    title: 'One home for each job',
    description:
      'A project keeps its people, dates, files, notes and conversations together, so that nobody has to ask where things are.',
    steps: [
      ['Create a project', 'Give it a name, a customer and a due date.'],
      ['Add your people', 'They see the files and notes that they need.'],
      ['Work in it', 'Conversations in the project know what it is about.'],
    ],
    note: 'Files and notes of a project are shared with everyone in it.',
  },
  leads: {
    label: 'Lead Tracker',
    title: 'Never forget to call back',
    description:
      'Each lead has a stage, a value and a next step. The list shows who is waiting for you today.',
    steps: [
      ['Add a lead', 'By hand, from your research or from a request.'],
      ['Plan the next step', 'A call, a visit, a quote, with its day.'],
      ['Move it along', 'Until it is won, or lost for a reason that you can learn from.'],
    ],
    examples: [
      'Add Milton Bakery as a lead worth $4,000',
      'Which leads have I not called this week?',
      'Write a follow-up for the Harbor Street quote',
    ],
  },
  expenses: {
    label: 'Expense Tracker',
    title: 'Receipts in, totals out',
    description:
      'Photograph a receipt, forward one by email or type an expense. Quorvin reads the amounts and keeps the totals.',
    steps: [
      ['Add an expense', 'A photo is enough; check what was read from it.'],
      ['Sort it', 'By category, project and month.'],
      ['Hand it over', 'Export the month, or submit it to whoever does the books.'],
    ],
    note: 'Totals are kept for each currency by itself.',
  },
  routines: {
    label: 'Routines',
    title: 'Work that does itself',
    description:
      'A routine is a task that Quorvin does on its own, every morning, every Friday or whenever something happens.',
    steps: [
      ['Describe it', 'Say in plain words what should be done.'],
      ['Say when', 'Choose a schedule, or what it should wait for.'],
      ['Read the results', 'Each run reports what it found and what it did.'],
    ],
    examples: [
      'Every Monday, list the quotes that run out this week',
      'Tell me when a competitor changes its prices',
      'Each evening, sum up the new customer emails',
    ],
    note: 'Run a routine by hand first, and give it its schedule when you like what it does.',
  },
  market: {
    label: 'Market Intelligence',
    title: 'See your market as it is',
    description:
      'Find customers, look at competitors and get to know an area before you spend money in it.',
    steps: [
      ['Ask a question', 'Who could buy, who else sells, what is a place like?'],
      ['Look at the answers', 'As lists, on the map and in reports.'],
      ['Act on them', 'Save leads, plan visits or start a campaign.'],
    ],
    note: 'Everything that you save is under All Saved Research.',
  },
  newsletters: {
    label: 'Newsletters',
    title: 'Stay in touch without the blank page',
    description:
      'Say what an issue should be about. Quorvin writes it, you approve it, and your mailing service sends it.',
    steps: [
      ['Connect your mailing service', 'Your audiences and templates come with it.'],
      ['Plan the issues', 'Choose topics, a rhythm and who approves.'],
      ['Send and see', 'Read who opened it and what they clicked.'],
    ],
    examples: [
      'A monthly tip for homeowners',
      'News about our team and our work',
      'A reminder before the storm season',
    ],
  },
  websites: {
    label: 'Websites',
    title: 'Change your website by saying so',
    description:
      'Connect a website, or have one hosted here. Then edit pages, posts and events without opening another tool.',
    steps: [
      ['Connect or create', 'Bring the site that you have, or start a new one.'],
      ['Ask for a change', 'Say what should be different and on which page.'],
      ['Look, then publish', 'You see the result before your visitors do.'],
    ],
    note: 'One account can look after several websites.',
  },
  projects_team: {
    label: 'Project Manager · Teams',
    title: 'Everyone on the same page',
    description:
      'Create a project for each job and add the people who work on it. They find files, dates and notes without asking you.',
    steps: [
      ['Create a project', 'Name it and choose the customer.'],
      ['Add the team', 'Staff and clients see only their own projects.'],
      ['Share what matters', 'Files, designs and notes from your conversations.'],
    ],
    note: 'Administrators create projects and choose who works on them.',
  },
  reminders: {
    label: 'Reminders',
    title: 'Let someone else remember',
    description: 'Say what and when. Quorvin reminds you in the chat, by email or on your phone.',
    steps: [
      ['Write it down', 'Or tell Quorvin: “Remind me on Friday to call Dana.”'],
      ['Choose how', 'Once or again and again, where you will see it.'],
      ['Be reminded', 'Then check it off, or have it come back later.'],
    ],
  },
  daily_tasks: {
    label: 'Daily Tasks',
    title: 'Know what today is for',
    description: 'Write down what has to happen today. What matters most stands at the top.',
    steps: [
      ['Add a task', 'Type it above, or tell Quorvin in the chat.'],
      ['Say what matters', 'High, medium or low: each has its own group.'],
      ['Check it off', 'Done tasks stay in sight until you clear them.'],
    ],
  },
  contacts: {
    label: 'Contacts',
    title: 'Everyone you work with',
    description:
      'Customers, partners and suppliers with their numbers, notes and history. Quorvin looks here when you mention a name.',
    steps: [
      ['Add or import', 'One by one, from a file or from your mailbox.'],
      ['Keep notes', 'What they like, what you promised, who they know.'],
      ['Use them', 'Write, call, or ask Quorvin to prepare the message.'],
    ],
    note: 'Personal contacts are yours alone until you share them.',
  },
  time: {
    label: 'Time Tracker',
    title: 'See where the hours go',
    description:
      'Start a timer or write hours down afterwards, by person, project and kind of work.',
    steps: [
      ['Start the timer', 'When you begin, with one press.'],
      ['Stop it', 'And say in a word what it was for.'],
      ['Look at the week', 'Compare the hours with what you had planned.'],
    ],
    note: 'A timer goes on when you close this panel.',
  },
  commerce: {
    label: 'Commerce Desk',
    title: 'Your store, in plain words',
    description:
      'Connect your online store and see orders, stock and payouts here. Ask about them as you would ask a colleague.',
    steps: [
      ['Connect the store', 'The guide beside it shows where to find the access details.'],
      ['See what needs you', 'Late orders, low stock and odd payments come first.'],
      ['Ask', 'Quorvin looks things up and prepares what you want to change.'],
    ],
    note: 'Refunds and stock changes wait for your confirmation.',
  },
  shopping: {
    label: 'Shopping',
    title: 'One list for all that runs out',
    description: 'Write down what is missing as you notice it. Whoever goes shopping has the list.',
    steps: [
      ['Add an item', 'With an amount, and a store if it matters.'],
      ['Buy it', 'Check things off in the aisle.'],
      ['Put it away', 'What arrived counts as stock from then on.'],
    ],
    note: 'Your whole team sees the same list.',
  },
  purchasing: {
    label: 'Purchasing',
    title: 'Order before it runs out',
    description:
      'Collect what the team needs, see what it will cost, and keep track of what is ordered and what has arrived.',
    steps: [
      ['Add an item', 'Say how many, by when and for which project.'],
      ['Order it', 'Mark it, with the price that you paid.'],
      ['Receive it', 'Then it leaves the list and enters the totals.'],
    ],
    note: 'What has arrived counts in the totals of the month.',
  },
  uploads: {
    label: 'Files · Uploads',
    title: 'Give Quorvin something to read',
    description:
      'Documents, pictures and recordings that you add here can be found, opened and used in any conversation.',
    steps: [
      ['Upload', 'Choose files, or drop them here.'],
      ['Let them be read', 'Quorvin learns what is in them within moments.'],
      ['Use them', 'Attach a file to a message, or just ask about it.'],
    ],
    note: 'Files that you share to a project can be opened by everyone in it.',
  },
  outputs: {
    label: 'Files · Outputs',
    title: 'What Quorvin has made for you',
    description: 'Documents, pictures, tables and pages from your conversations are kept here.',
    steps: [
      ['Ask for something', 'A quote, a poster, a table of last month’s sales.'],
      ['Find it here', 'It is saved by itself, with its earlier versions.'],
      ['Take it further', 'Download it, share it, or ask for a change.'],
    ],
    note: 'Say “make it shorter” in the chat, and the next version comes here too.',
  },
  finance: {
    label: 'Finance',
    title: 'Money matters, without the digging',
    description:
      'Connect your accounting or payment service. What needs your attention comes here by itself.',
    steps: [
      ['Connect a service', 'Choose the one that your books are in.'],
      ['Look at what is waiting', 'Overdue invoices, failed payments, approvals.'],
      ['Decide', 'Approve, or ask Quorvin to prepare the next step.'],
    ],
    note: 'Approvals that wait for you stand at the top.',
  },
  company_documents: {
    label: 'Company documents',
    title: 'Your next agreement starts here.',
    description:
      'Estimates, invoices, proposals and contracts — one guided workflow, with your business details already close at hand.',
    steps: DOCUMENT_STEPS,
  },
  document_templates: {
    label: 'Company documents',
    title: 'Your company style. Ready to reuse.',
    description:
      'Estimates, invoices, proposals and contracts — one guided workflow, with your business details already close at hand.',
    steps: DOCUMENT_STEPS,
  },
  document_clauses: {
    label: 'Your clause library',
    title: 'Good wording, ready when you need it.',
    description: 'Keep approved wording together so you can find and reuse it.',
    steps: [
      ['Save useful wording', 'Add your payment terms, policies, or other reusable clauses.'],
      ['Choose it when needed', 'Use the clause library while building a document.'],
      ['Review for this customer', 'Check the wording before you use or send it.'],
    ],
  },
  document_artwork: {
    label: 'Company documents',
    title: 'Bring your company style to the page.',
    description:
      'Estimates, invoices, proposals and contracts — one guided workflow, with your business details already close at hand.',
    steps: DOCUMENT_STEPS,
  },
  media: {
    label: CREATIVE,
    title: 'Bring your idea into view.',
    description:
      'Describe what you have in mind, add your brand and pictures for inspiration, then try a draft or make the final image.',
    steps: [
      [
        'Shape your idea',
        '“Create new” asks for the kind of image, its size, a brand kit and inspiration. Quorvin picks a model, or you do.',
      ],
      ['Try a draft', 'Zoom in, compare it with earlier ones, and download what you like.'],
      [
        'Review & keep',
        'Images that Quorvin made come first. Switch to your own or to all of them, choose a format, and sort by date or name.',
      ],
    ],
  },
  mockups: {
    label: CREATIVE,
    title: 'See your website or app before you build it.',
    description:
      'Make screens that can be clicked, try how it feels, and refine them with Quorvin. Things to hold belong to 3D Printing.',
    steps: [
      [
        'Choose a starting point',
        'Begin in the chat, with a saved design, or with an HTML mockup from your files.',
      ],
      [
        'Try the experience',
        'Click through it and ask for changes, or open the layout in the designer and make a new preview.',
      ],
      [
        'Review & keep',
        '“Use this version” keeps a result, and earlier ones stay. You can download the HTML; nothing is published.',
      ],
    ],
  },
  designs: {
    label: CREATIVE,
    title: 'Make something for your business.',
    description: 'A flyer, a social post or a business card, from a layout or from an idea.',
    steps: [
      ['Choose a starting point', 'Browse the templates, or tell Quorvin what you need.'],
      ['Make it yours', 'Put in your words and photos, and the style of your business.'],
      ['Review & use', 'Save it, then download it or copy it to another tool.'],
    ],
  },
  brands: {
    label: CREATIVE,
    title: 'Your business. A consistent look.',
    description:
      'Keep your logo, colours and fonts together, with a kit of its own for each business or client.',
    steps: [
      ['Name your brand', 'Say which business or client it belongs to.'],
      ['Add your style', 'Bring your logo, and choose colours and fonts.'],
      ['Save & reuse', 'Apply the kit to an open design, and look over what it changes.'],
    ],
  },
  templates: {
    label: CREATIVE,
    title: 'A useful head start.',
    description:
      'Begin with a ready-made layout, one that you have saved, or a company document. You always get a design of its own.',
    steps: [
      ['Choose a library', 'Starters, your saved layouts or your company’s templates.'],
      ['Pick a starting point', 'Choose a format, then a layout.'],
      ['Make it yours', 'Change the words, add artwork, and save.'],
    ],
  },
  cad: {
    label: CREATIVE,
    title: 'From an idea to a useful object.',
    description:
      'Plan a simple part, import a model, or work out a prototype with Quorvin. Check size and fit before you print.',
    steps: [
      ['Describe your idea', 'Say what the object has to do.'],
      ['Check the dimensions', 'Use sizes that you have measured, and look at the preview.'],
      ['Export your model', 'Save it, then take the STL or OBJ file to your slicer.'],
    ],
  },
} as const satisfies Record<string, WelcomeContent>

/**
 * The union of the table's keys. TOOL_HERO_IMAGES is a Record over it, so the compiler keeps both
 * in step: a key added here is an error there until it has a picture, and a key removed here makes
 * the picture's line an unknown property. That check relies on satisfies, since annotating the
 * table as Record<string, WelcomeContent> would turn this type into string and let gaps pass. Some
 * tools go by other names in the help texts, such as time here and 'time-tracking' there, so a key
 * of one table can't simply be used for the other.
 */
export type WelcomeTool = keyof typeof TOOL_WELCOME_CONTENT
