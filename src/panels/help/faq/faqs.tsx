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
        a: 'Write the way you’d write to a capable new coworker: in full sentences, with what you need and why. “Let Dana know we can start Monday if the weather holds” works better than “email Dana Monday” because it tells Quorvin what the message is for.',
        tip: 'Say who it’s for. A note to a customer should sound different from one to your crew.',
      },
      {
        q: 'Why are the answers so generic?',
        a: 'Usually because the question was too broad. Name the customer, project, amount, or date, and Quorvin will look it up in your records. Instead of “How do I follow up on a quote?” try “Which quotes from last month are still unanswered, and what should I write?”',
        tip: 'Attach the file or open the record you’re asking about. Quorvin can see which panel is open next to the chat.',
      },
      {
        q: 'When should I start a new chat?',
        a: 'Whenever you change the subject. Quorvin considers the whole conversation, so old topics can affect new answers, and long chats get slower. Your memory, profile, and files are available in every chat, so you won’t lose anything by starting fresh.',
        tip: 'Keep chats about the same job in a folder or project so they’re easy to find.',
      },
      {
        q: 'How do I get up-to-date information from the web?',
        a: 'Select “+” next to the message field and choose “Web Search,” or just ask Quorvin to look something up online. It reads current pages and lists its sources below the answer. For questions that need more digging, choose “Deep Research” from the same menu.',
        tip: 'Prices, business hours, and laws change. Add “check this online” when you need the latest information.',
      },
      {
        q: 'Do I need to know which tool does what?',
        a: 'No. Just say what you want in plain English: “Remind me on Friday,” “Put this on my task list,” or “What did we spend on fuel?” Quorvin finds the right tool and opens it next to the chat if there’s something to see. If you’d rather click than type, use the tools menu.',
        tip: 'Find ready-to-use prompts, organized by tool, in the Prompt Library under “+”.',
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
        a: 'Not on its own. The AI models behind Quorvin were trained on text up to a certain date and don’t know about anything after that. But Quorvin can search the web for current pages and see current email, appointments, and records through your connections. Otherwise, double-check what it says about recent events.',
      },
      {
        q: 'Does Quorvin know where I am?',
        a: 'Only if you allow it. For directions, use the button below them to share your current location. For everything else, turn on “Use my device location for travel” in My Profile, or include a town or address in your message.',
        tip: 'For questions about your business, Quorvin uses the company address in My Company.',
      },
      {
        q: 'Can Quorvin read any web page I link to?',
        a: 'Most public pages, yes. Paste the link and say what you want to know. Quorvin can’t read pages behind a login or paywall, pages that block bots, or content that only appears after you click something. For those, copy and paste the text into the chat.',
      },
      {
        q: 'Can Quorvin edit a file it created?',
        a: 'Not directly, but it can create a new version. Tell it what to change, and you’ll get an updated file. The earlier version stays in Files. You can also edit designs and template-based documents yourself in their own tools.',
      },
      {
        q: 'What can Quorvin change from the chat?',
        a: 'Everyday things: tasks, reminders, appointments, customer and project records, and your own preferences, like news topics. Passwords, payments, sign-in access, and permissions can only be changed by a person, in My Profile, System Settings, or the User Manager.',
      },
      {
        q: 'Can Quorvin update records in connected services?',
        a: 'That depends on the service and the permissions you’ve granted. Many connections are read-only. Others can create or update records. Before Quorvin changes anything in an outside service, it shows you what it’s about to do and waits for your approval.',
      },
      {
        q: 'Can Quorvin do things in the real world?',
        a: 'Quorvin can write, calculate, send, book, and file. It can’t pay an invoice, sign a contract, or visit a job site for you. But it can do the prep work, so there’s not much left for you to do.',
      },
    ],
  },
  {
    id: 'profile',
    label: 'Your Profile & Memory',
    icon: 'person',
    items: [
      {
        q: 'Why should I fill out my profile?',
        a: 'You’ll get better answers. Once Quorvin knows your name, role, time zone, and preferred tone, you won’t have to repeat them. Reminders arrive at the right time, and letters sound like you. Open My Profile from the tools menu. Five minutes is all it takes.',
      },
      {
        q: 'What does Quorvin remember about me?',
        a: 'Anything you ask it to remember, plus facts that come up as you work together, like the name a customer goes by. It can use them in all future chats. Quorvin is instructed not to save passwords or card numbers, but it’s best to keep them out of the chat.',
        tip: 'Every now and then, ask “What do you know about me?” and correct anything that’s wrong.',
      },
      {
        q: 'How do I make Quorvin forget something?',
        a: 'Just say so: “Forget that we work Saturdays.” Quorvin finds the memory, tells you which one it is, and removes it. Anyone with access to the Memory Manager can also view, correct, and delete the company’s shared memories.',
      },
      {
        q: 'Can I control what Quorvin learns about me?',
        a: 'Yes. If you don’t want Quorvin to remember something, add “Don’t remember this” when you share it. To see what it has learned about the people around you, open “People & Dates” in My Profile. You can correct or remove any entry there. To clean up the company’s shared memory, use the Memory Manager.',
      },
      {
        q: 'What emails will I get from Quorvin?',
        a: 'Only the ones you choose, plus messages about security and your contract. To turn briefings, summaries, and news on or off, go to “Communications” and “News Preferences” in My Profile.',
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
        a: 'Go to My Profile → Communications → Email & Calendar Accounts and choose “Add an email account.” For Microsoft, just sign in. For Gmail, enter an app password; Quorvin will walk you through it. All other accounts connect through IMAP, using the server name from your provider.',
        tip: 'You can create an app password in your email account’s security settings.',
      },
      {
        q: 'My IMAP connection isn’t working. What can I do?',
        a: 'Check three things: IMAP is turned on in your email account’s settings, the server name and port match your provider’s, and you’re using an app password if your account has two-step verification. The connection card shows the error from the server.',
      },
      {
        q: 'How do I connect my calendar?',
        a: 'Open “Integration Setup” from the tools menu, choose your calendar under “Add Integrations,” and sign in. Quorvin will then know when you’re free. Events you add in Calendar are saved in Quorvin’s own calendars.',
      },
      {
        q: 'What does the Email Assistant do?',
        a: 'It answers your email when you can’t: during meetings, on vacation, or after hours. It monitors your default inbox, says it’s your AI assistant, and copies you on every reply. Turn on “Answer my email?” under “Communications” in My Profile, and choose when it should stop.',
      },
      {
        q: 'What is the Finance Desk for?',
        a: 'It brings together overdue invoices, new payments, and entries that need a decision, all from your accounting and payment services. Approve or dismiss them in one list. Your books stay in your accounting service. The Finance Desk just displays them and prepares the next step.',
      },
      {
        q: 'What is the Commerce Desk for?',
        a: 'It shows orders, inventory, customers, and payouts from your connected online store, plus anything that needs your attention today. Ask about an order in chat, or have Quorvin draft a reply to the customer based on the order details. Your store stays on its current platform.',
      },
      {
        q: 'Can Quorvin send newsletters?',
        a: 'Yes, through the email service you connect. In Newsletters, describe the issue, choose who gets it, and review the draft. Nothing goes out until you approve it, unless you set up a schedule that sends automatically.',
        tip: 'Start with a schedule that asks for your approval. You can switch to automatic sending later.',
      },
      {
        q: 'Can Quorvin manage my website?',
        a: 'Yes. The Website Manager works with WordPress sites and sites hosted here. It can edit pages and add events and posts, and it always shows what’s live and what’s still a draft. You can also ask for changes in chat: “Put our new hours on the website.”',
      },
    ],
  },
  {
    id: 'planningdocs',
    label: 'Planning, Documents & Routines',
    icon: 'clipboard',
    items: [
      {
        q: 'What can I use Planning for?',
        a: 'Anything from a renovation to a round of hiring or a week of meals for the crew. Describe it, and Quorvin drafts a plan with steps, dates, and supplies that you can edit. Ask Quorvin to add anything you need to buy to your Purchasing list. The log keeps track of what’s happened so far.',
      },
      {
        q: 'What is a routine?',
        a: 'A task Quorvin runs for you, on a schedule or whenever you ask. For example, it can list open quotes every Monday or check for new bid requests each morning. Describe it once in plain English. You get a report after each run, and you can edit, pause, or run a routine anytime.',
      },
      {
        q: 'Can Quorvin compare documents for me?',
        a: 'Yes. A comparison routine checks one document against another, like a subcontract against your standard terms or a submittal against its specification. Choose the documents and mark the one to check, and you’ll get a list of the differences and where to find each one.',
      },
      {
        q: 'How do I create an estimate or proposal?',
        a: 'Just ask: “Create an estimate for Joan Milton for new gutters.” Quorvin uses the prices and terms in My Company and the look of your templates. You can edit any section, then send the document when it’s ready. Your templates are in My Company under “Document Templates.”',
      },
      {
        q: 'How does document review work?',
        a: 'Attach a contract or other long document, and choose “Review Contract or Document” under “+”. You’ll get a list of risks, gaps, and unusual clauses, with the most serious first and the location of each one. It helps you ask the right questions, but it doesn’t replace a lawyer.',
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
        a: 'From calls, emails, website messages, and notes from your team. Each request shows what the customer wants, how to reach them, and what’s happened so far. Open one to reply or confirm an appointment, or ask Quorvin in chat to turn it into a lead.',
      },
      {
        q: 'What does the phone agent do?',
        a: 'It answers calls when you can’t, greets callers in your company’s name, and finds out what they need. You get a request with a summary and the recording. It answers simple questions using the details in My Company, and it won’t promise anything you haven’t allowed.',
        tip: 'Try calling your own number. You’ll quickly find out what’s missing from My Company.',
      },
      {
        q: 'How do email requests get into Quorvin?',
        a: 'Your account has its own intake address, which you’ll find in Service Requests. Forward your service inbox to it, or give it to your customers. Every message sent there becomes a request, and the customer gets a confirmation in your name.',
      },
    ],
  },
  {
    id: 'voice',
    label: 'Voice & Mobile',
    icon: <Mic />,
    items: [
      {
        q: 'Why can’t I hear responses on my iPhone or iPad?',
        a: 'Make sure your device isn’t on silent, and turn up the volume while a response is playing. In a browser, Apple devices only play sound after a tap, so tap the speaker below each response you want to hear. Only the mobile app reads new responses aloud automatically.',
      },
      {
        q: 'Is there a mobile app?',
        a: 'Yes, for iPhone and Android. It has the same conversations and tools, plus receipt and document scanning, job site photos, and notifications. Sign in with the same account.',
      },
      {
        q: 'Can I talk to Quorvin instead of typing?',
        a: 'Yes. Select the microphone next to the message field and speak. Your message is sent as soon as you finish recording. To hear the answers, turn on voice response beside the microphone, then open the voice settings to choose a voice. Everything you both say is saved in the chat.',
      },
    ],
  },
  {
    id: 'files',
    label: 'Files & Documents',
    icon: 'file',
    items: [
      {
        q: 'Where do my uploaded files go?',
        a: 'They go to Files, which you can open from the tools menu. Chat attachments are saved there too, so you can use them again in another chat. Search by file name or by what’s in the document. Only you can see your files until you share them with a project.',
      },
      {
        q: 'What kinds of documents can Quorvin create?',
        a: 'Text documents, PDFs, spreadsheets, presentations, images, short videos, and web pages. Just say what you need and what it’s for. Estimates, proposals, and contracts use your own templates. Flyers and signs are made in Creatives.',
      },
      {
        q: 'Why can’t I edit a finished file directly?',
        a: 'Finished files stay exactly as they were, so you always have a record of what you sent. To make changes, tell Quorvin what you’d like to be different, and you’ll get a new version. You can also download the file and edit it in another app.',
      },
    ],
  },
]
