import { Mic } from 'lucide-react'
import type { IconChoice } from '../../../kit/icons/index.ts'

export interface FaqItem {
  q: string
  a: string
  tip?: string
}

export interface FaqCategory {
  id: string
  label: string
  icon: IconChoice
  items: readonly FaqItem[]
}

export const FAQ_CATEGORIES: readonly FaqCategory[] = [
  {
    id: 'talking',
    label: 'Talking to Quorvin',
    icon: 'chat',
    items: [
      {
        q: 'How should I phrase a request?',
        a: 'Write the way you would to a capable new colleague: in full sentences, with what you want and why. “Write to Dana that we can start on Monday if the weather holds” gets you further than “email Dana Monday”, because Quorvin then knows what the message is for.',
        tip: 'Say who will read the result. A note for a customer and one for your crew sound different.',
      },
      {
        q: 'Why do I get general answers?',
        a: 'Usually because the question was general. Name the customer, the project, the amount or the date, and Quorvin looks them up in your own records. Instead of “How do I follow up on a quote?” ask “Which quotes from last month are still unanswered, and what should I write?”',
        tip: 'Attach the file or open the record you mean. Quorvin sees which panel is open next to the chat.',
      },
      {
        q: 'When should I start a new chat?',
        a: 'When the subject changes. Quorvin takes the whole conversation into account, so an old topic colors the new answer and long chats get slower. Your memory, profile and files are available in every chat, so you lose nothing by starting fresh.',
        tip: 'Keep chats about one job in a folder or a project, so you can find them again.',
      },
      {
        q: 'How do I get current information from the web?',
        a: 'Press “+” next to the message field and choose “Web Search”, or simply ask Quorvin to look something up online. It then reads current pages and names its sources below the answer. For questions that deserve an hour of reading, choose “Deep Research” in the same menu.',
        tip: 'Prices, opening hours and laws change. Add “check this online” when the answer has to be up to date.',
      },
      {
        q: 'Do I have to know which tool does what?',
        a: 'No. Say what you want in plain words: “remind me on Friday”, “put this on my task list”, “what did we spend on fuel?” Quorvin finds the right tool, and opens it next to the chat if there’s something to look at. The tools menu is there for when you’d rather click than type.',
        tip: 'The Prompt Library under “+” shows requests that work, sorted by tool.',
      },
    ],
  },
  {
    id: 'expectations',
    label: 'What Quorvin Can & Cannot Do',
    icon: 'info',
    items: [
      {
        q: 'Does Quorvin know what happened this week?',
        a: 'Not on its own. The models behind Quorvin were trained on text up to a certain date and don’t know what happened after that. With a web search it reads current pages, and with your connections it reads current mail, appointments and records. Without one of these, treat what it says about recent events with care.',
      },
      {
        q: 'Does Quorvin know where I am?',
        a: 'Only if you allow it. Directions have a button below them that uses your current location. For all other questions, turn on “Use my device location for travel” in My Profile. Or include a town or an address in your message.',
        tip: 'Your company’s address in My Company is used for questions about the business.',
      },
      {
        q: 'Can it read any web page that I link to?',
        a: 'Most public pages, yes: paste the address and say what you want to know. It can’t read pages behind a login or a paywall, pages that block automated readers, or content that only appears after you click something. In those cases, copy the text into the chat.',
      },
      {
        q: 'Can Quorvin change a file it made?',
        a: 'It makes a new version rather than changing the old one. Say what should be different, and you get a fresh file with the change; the earlier one stays in your Files. Designs and documents from templates can be edited by hand in their own tools.',
      },
      {
        q: 'Which settings can it change from the chat?',
        a: 'It can do what you do every day: tasks, reminders, appointments, customer and project records, and your own preferences such as news topics. Passwords, payments, who can sign in and what each person can see are changed by people, in My Profile, System Settings or the User Manager.',
      },
      {
        q: 'Can it change records in connected services?',
        a: 'That depends on the service and on the permissions you’ve granted. Many connections only read; others can create or update a record. Before anything is written to an outside service, Quorvin shows you what it’s about to do and waits for your approval.',
      },
      {
        q: 'Can it do things in the real world?',
        a: 'It writes, calculates, sends, books and files, but it has no hands and no credit card. It can’t pay an invoice, sign a contract or visit a site for you. What it can do is prepare these so well that finishing them takes you a minute.',
      },
    ],
  },
  {
    id: 'profile',
    label: 'Your Profile & Memory',
    icon: 'person',
    items: [
      {
        q: 'Why should I fill in my profile?',
        a: 'Because every answer starts from it. Once Quorvin knows your name, role, time zone and preferred tone, you don’t have to explain them again. Reminders come at the right time, and letters sound like you. Open My Profile in the tools menu; five minutes is enough.',
      },
      {
        q: 'What does Quorvin remember about me?',
        a: 'What you ask it to remember, and facts that come up while you work together, such as the name a customer goes by. It has them in every later chat. Passwords and card numbers don’t belong in a chat: Quorvin is told not to keep them.',
        tip: 'Ask “What do you know about me?” now and then, and correct what’s wrong.',
      },
      {
        q: 'How do I make Quorvin forget something?',
        a: 'Say so: “Forget that we work on Saturdays.” It finds the memory, tells you which one it means, and removes it. People with access to the Memory Manager can also read, correct and delete what the whole company’s memory holds.',
      },
      {
        q: 'Can I decide what it learns about me?',
        a: 'Yes. Say “don’t remember this” with what you tell it, and it won’t. My Profile lists under “People & Dates” what Quorvin has picked up about the people around you, and you can correct or remove each entry. To clean up the company’s shared memory, use the Memory Manager.',
      },
      {
        q: 'Which emails will Quorvin send me?',
        a: 'Only the ones you choose. In My Profile, under “Communications” and “News Preferences”, you can turn briefings, summaries and news on or off. Messages about your account’s security are always sent.',
      },
    ],
  },
  {
    id: 'tools',
    label: 'Email, Calendar & Integrations',
    icon: 'link',
    items: [
      {
        q: 'How do I connect my email account?',
        a: 'Open My Profile, then “Communications”, then “Email & Calendar Accounts”, and press “Add an email account”. For Microsoft, you sign in. For Gmail, you enter an app password, and Quorvin walks you through it. Any other mailbox works through IMAP, with the server name from your provider.',
        tip: 'You create an app password in the security settings of your mailbox.',
      },
      {
        q: 'The IMAP connection fails. What can I do?',
        a: 'Check three things: that IMAP is turned on in your mailbox’s own settings, that the server name and port match your provider’s, and that you use an app password if your account has two-step sign-in. The connection card shows the reason the server gave.',
      },
      {
        q: 'How do I connect my calendar?',
        a: 'Open “Integration Setup” in the tools menu, choose your calendar under “Add Integrations” and sign in with the provider. From then on, Quorvin knows when you’re free. Events you add in Calendar stay in Quorvin’s own calendars.',
      },
      {
        q: 'What does the Email Assistant do?',
        a: 'It answers your email while you can’t: in a meeting, on vacation or after hours. It watches your default inbox, says that it’s your AI assistant, and copies you on each reply. Turn it on in My Profile under “Communications” with “Answer my email?”, and choose when it ends.',
      },
      {
        q: 'What is the Finance Desk for?',
        a: 'It gathers what your accounting and payment services report: overdue invoices, new payments, and entries that need a decision. You approve or dismiss them in one list. Your books stay in your accounting service; the Finance Desk shows them and prepares the next step.',
      },
      {
        q: 'What is the Commerce Desk for?',
        a: 'It shows orders, stock, customers and payouts of the online store you connect, and what needs your attention today. Ask about an order in the chat, or have a reply to a customer written from its details. Your store stays where it is.',
      },
      {
        q: 'Can Quorvin send newsletters?',
        a: 'Yes, through the mailing service you connect. In Newsletters you describe what the issue is about, choose who gets it, and read the draft. Nothing goes out until you approve it, unless you set up a schedule that sends automatically.',
        tip: 'Start with a schedule that asks you first. You can let it send automatically later.',
      },
      {
        q: 'Can it manage my website?',
        a: 'Yes. The Website Manager connects to WordPress sites and to sites that are hosted here. It changes pages, adds events and posts, and always shows what’s public and what’s still a draft. You can ask for changes in the chat: “Put our new opening hours on the website.”',
      },
    ],
  },
  {
    id: 'planningdocs',
    label: 'Planning, Documents & Routines',
    icon: 'clipboard',
    items: [
      {
        q: 'What can I plan with Planning?',
        a: 'Anything that has steps: a renovation, a hiring round, a week of meals for the crew. Describe it and Quorvin drafts a plan with entries, dates and supplies, which you change as you like. Ask Quorvin to add what you need to buy to Purchasing. The log keeps track of what has happened.',
      },
      {
        q: 'What is a routine?',
        a: 'A task Quorvin does on its own, on a schedule or when something happens: a list of open quotes every Monday, a look at new bid requests each morning. You describe it once in plain words. Each run leaves a report, and you can change, pause or run a routine at any time.',
      },
      {
        q: 'Can it compare documents for me?',
        a: 'Yes. A comparison routine checks one document against another, such as a subcontract against your standard terms or a submittal against its specification. You choose the documents and who should check them, and get a list of differences and where each one is.',
      },
      {
        q: 'How do I make an estimate or a proposal?',
        a: 'Ask for it: “Make an estimate for Joan Milton for new gutters.” Quorvin takes prices and terms from My Company and the look from your templates. You can edit every section afterward, and send the document when it’s ready. Your templates are in My Company under “Document Templates”.',
      },
      {
        q: 'How does document review work?',
        a: 'Attach a contract or another long document and choose “Review Contract or Document” under “+”. You get a list of risks, gaps and unusual clauses, the most serious first, each with its place on the page. It helps you ask the right questions; it doesn’t replace a lawyer.',
      },
    ],
  },
  {
    id: 'service',
    label: 'Service Requests & Phone Agent',
    icon: 'phone',
    items: [
      {
        q: 'Where do service requests come from?',
        a: 'From calls, emails, messages on your website and notes from your team. Each becomes a request with the customer’s words, a summary and what should happen next. Answer it, book a visit or turn it into a lead without leaving the list.',
      },
      {
        q: 'What does the phone agent do?',
        a: 'It answers calls when you can’t, greets callers in your company’s name, and finds out what they need. You get the request with a summary and the recording. It answers simple questions from what’s in My Company, and promises nothing you haven’t allowed.',
        tip: 'Try calling your own number. You’ll quickly hear what’s still missing in My Company.',
      },
      {
        q: 'How do requests by email reach Quorvin?',
        a: 'Your account has an intake address, which you’ll find in Service Requests. Forward your service mailbox to it, or give it to your customers. Every message that arrives there becomes a request, and the confirmation to the customer goes out in your name.',
      },
    ],
  },
  {
    id: 'voice',
    label: 'Voice & Mobile',
    icon: <Mic />,
    items: [
      {
        q: 'I hear no spoken replies on my iPhone or iPad',
        a: 'Check the switch or button that silences the device, and turn the volume up while an answer plays. Apple’s browsers also start sound only after a press: tap the speaker below each answer you want to hear. Only the phone app reads new answers aloud automatically.',
      },
      {
        q: 'Is there an app for my phone?',
        a: 'Yes, for iPhone and Android. It has the same conversations and tools, and adds what only a phone can do: scanning receipts and documents, photos taken on site, and notifications. You sign in with the same account.',
      },
      {
        q: 'Can I talk with Quorvin instead of typing?',
        a: 'Yes. Press the microphone to dictate a message, or the voice button to have a conversation: you speak, Quorvin answers aloud and listens again. You choose the voice under “AI Persona” in the settings. Everything that was said is in the chat afterward.',
      },
    ],
  },
  {
    id: 'files',
    label: 'Files & Documents',
    icon: 'file',
    items: [
      {
        q: 'Where do the files that I upload go?',
        a: 'Into Files, which you find in the tools menu. What you attach to a message is kept there too, so you can use it again in another chat. Search by name or by what a document says. Only you see your files, until you share one with a project.',
      },
      {
        q: 'Which kinds of documents can Quorvin make?',
        a: 'Text documents, PDF files, spreadsheets, presentations, images, short videos and pages for the web. Say which one you need and what it’s for. Estimates, proposals and contracts are made from your own templates, and flyers or signs in Creatives.',
      },
      {
        q: 'Why can’t I edit a finished file in place?',
        a: 'A finished file is like a print: it’s kept exactly as it was, so you can rely on what you sent. To change it, tell Quorvin what should be different and you get a new version, or download the file and edit it with your own program.',
      },
    ],
  },
]
