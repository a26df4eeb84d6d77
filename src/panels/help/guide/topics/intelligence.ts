import type { HelpGuideTopic } from '../catalog.ts'
import { parseGuideCommands } from './parseGuideCommands.ts'

export const intelligence: readonly HelpGuideTopic[] = [
  {
    id: 'memory',
    title: 'Permanent Memory',
    icon: 'brain',
    intro:
      'Tell Quorvin something once, and it’ll remember it in future conversations: the name a customer goes by, the paint you use, or when your office is closed.',
    subsections: [
      {
        heading: 'Remember',
        icon: 'plus',
        commands: parseGuideCommands(
          'Remember that [fact]',
          'Remember that [Name] prefers morning calls',
          'Remember our new price for [service]',
        ),
      },
      {
        heading: 'Recall',
        icon: 'search',
        commands: parseGuideCommands(
          'What do you know about [Name]?',
          'What do you know about me?',
          'What did I tell you about [topic]?',
        ),
      },
      {
        heading: 'Forget',
        icon: 'lock',
        commands: parseGuideCommands('Forget that [fact]', 'This is no longer true: [fact]'),
      },
    ],
    notes: {
      heading: 'How Memory Works',
      lines: [
        'When you ask Quorvin to remember something, it’s saved in your own words.',
        'Quorvin also remembers facts that come up as you work together.',
        'Quorvin uses only what’s relevant to your question.',
        'Don’t ask it to remember passwords or card numbers.',
      ],
    },
  },
  {
    id: 'memorymanager',
    title: 'Memory Manager',
    icon: 'database',
    intro:
      'Your company’s shared memory in one list. Anyone with access can view, correct, approve, and delete what Quorvin tells the whole team.',
    subsections: [
      {
        heading: 'Tidy up',
        icon: 'check',
        steps: [
          'Open Memory Manager from the tools menu.',
          'Search for a subject, or filter by category.',
          'Correct an entry, or delete anything that’s out of date.',
        ],
      },
      {
        heading: 'Add company knowledge',
        icon: 'plus',
        description:
          'Select “Create Knowledge” and type or dictate a sentence. Short entries about one thing are easier to find than long ones about several.',
      },
    ],
    notes: { lines: ['The owner decides who can see Memory Manager.'] },
  },
  {
    id: 'models',
    title: 'AI Models',
    icon: 'sparkles',
    intro:
      'Quorvin offers several AI models. Some are faster, while others think longer. The default works well for most questions. Switch when you need more speed or depth.',
    subsections: [
      {
        heading: 'Choose a model',
        icon: 'gear',
        steps: [
          'Select “Model” next to the message field.',
          'See what each one is good at, and choose one.',
        ],
      },
      {
        heading: 'When to switch',
        icon: 'lightbulb',
        description:
          'Use a fast model for simple questions and short writing tasks, and a more thorough one for contracts, calculations, and plans. Your memory, files, and tools stay the same.',
      },
    ],
    notes: { lines: ['The models you can choose from depend on your account.'] },
  },
  {
    id: 'secondopinion',
    title: 'Second Opinion',
    icon: 'user',
    intro:
      'Have other AI models review a response, then compare what they say. You’ll see where they agree and what deserves a closer look.',
    subsections: [
      {
        heading: 'Ask for one',
        icon: 'plus',
        steps: [
          'Select the scales icon below a response.',
          'Choose which models should review it.',
          'Compare the reviews, then continue with the answer you trust most.',
        ],
      },
      {
        heading: 'Ask in chat',
        icon: 'chat',
        commands: parseGuideCommands(
          'Get a second opinion on this',
          'Where do the answers differ?',
        ),
      },
    ],
    notes: { lines: ['Use it before you make a decision that’s hard to undo.'] },
  },
  {
    id: 'confidence',
    title: 'Confidence Indicators',
    icon: 'shield',
    intro:
      'Factual responses can show how confident Quorvin is and what they’re based on, so you know when to double-check.',
    subsections: [
      {
        heading: 'How it works',
        icon: 'eye',
        description:
          'The bar below a response shows how confident Quorvin is, as a percentage. The sources next to it link to the page, file, or record behind the answer. If there are none, the answer is based on what the model has learned, which may be out of date.',
      },
      {
        heading: 'Double-check an answer',
        icon: 'search',
        commands: parseGuideCommands(
          'How sure are you?',
          'Where did you get that?',
          'Check this online',
        ),
      },
    ],
  },
  {
    id: 'voiceselection',
    title: 'Voice Selection',
    icon: 'speaker',
    intro: 'Each persona has its own voice. Try them out and choose your favorite.',
    subsections: [
      {
        heading: 'Choose a voice',
        icon: 'play',
        steps: [
          'Next to the message field, turn on voice response and open the voice settings.',
          'Select “Test” to hear a sample.',
          'Choose a voice and save it. You’ll hear it in the next response.',
        ],
      },
    ],
    notes: { lines: ['The owner chooses the company’s persona in System Settings → AI Persona.'] },
  },
  {
    id: 'voice',
    title: 'Speech-to-Text (Mic Input)',
    icon: 'mic',
    intro:
      'Dictate instead of typing, at your desk or on the job. When you stop recording, Quorvin turns your words into text and sends the message.',
    subsections: [
      {
        heading: 'Dictate a message',
        icon: 'mic',
        steps: [
          'Select the microphone next to the message field.',
          'Speak naturally.',
          'Select it again, or “Finish & Send” on a phone. Your message is sent right away.',
        ],
      },
      {
        heading: 'Have a conversation',
        icon: 'chat',
        description:
          'Turn on voice response next to the message field, and Quorvin answers out loud. To reply, select the microphone again. Afterward, you’ll find everything that was said in the chat.',
      },
    ],
    notes: {
      lines: ['Your browser or phone will ask once for permission to use your microphone.'],
    },
  },
  {
    id: 'voiceplayback',
    title: 'Voice Playback (Text-to-Speech)',
    icon: 'play',
    intro: 'Listen to any response while you’re driving, working, or doing something else.',
    subsections: [
      {
        heading: 'Listen to a response',
        icon: 'speaker',
        steps: ['Select the speaker icon below a response.', 'Select it again to stop.'],
      },
      {
        heading: 'Ask for spoken answers',
        icon: 'chat',
        commands: parseGuideCommands(
          'Read that to me',
          'Summarize this in two sentences and read it aloud',
        ),
      },
    ],
    notes: { lines: ['On an iPhone, silent mode also mutes spoken responses.'] },
  },
]
