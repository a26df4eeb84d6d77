import type { HelpGuideTopic } from '../catalog.ts'
import { parseGuideCommands } from './parseGuideCommands.ts'

export const intelligence: readonly HelpGuideTopic[] = [
  {
    id: 'memory',
    title: 'Permanent Memory',
    icon: 'brain',
    intro:
      'Tell Quorvin something once, and it knows it in every later conversation: the name a customer goes by, which paint you use, when the office is closed.',
    subsections: [
      {
        heading: 'Remember',
        icon: 'plus',
        commands: parseGuideCommands(
          'Remember that [fact]',
          'Remember: [Name] prefers calls in the morning',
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
        commands: parseGuideCommands('Forget that [fact]', 'That is no longer true: [fact]'),
      },
    ],
    notes: {
      heading: 'How Memory Works',
      lines: [
        'What you ask Quorvin to remember is kept the way you said it.',
        'Facts that come up while you work together are remembered as well.',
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
      'The company’s shared memory in one list. Anyone with access can read, correct, approve and remove what Quorvin tells the whole team.',
    subsections: [
      {
        heading: 'Tidy up',
        icon: 'check',
        steps: [
          'Open Memory Manager in the tools menu.',
          'Search for a subject, or filter by category.',
          'Correct an entry, or delete what’s out of date.',
        ],
      },
      {
        heading: 'Add what everyone should know',
        icon: 'plus',
        description:
          'Press “Create Knowledge” and write or dictate it in a sentence. Short entries about one thing are easier to find than long ones about many.',
      },
    ],
    notes: { lines: ['The owner decides who sees the Memory Manager.'] },
  },
  {
    id: 'models',
    title: 'AI Models',
    icon: 'sparkles',
    intro:
      'Behind Quorvin are several models. Some are quick, others think longer. The default is a good choice for most questions; switch when you need more speed or more depth.',
    subsections: [
      {
        heading: 'Choose a model',
        icon: 'gear',
        steps: [
          'Press the model’s name next to the message field.',
          'Read what each one is good at, and pick one.',
        ],
      },
      {
        heading: 'When to switch',
        icon: 'lightbulb',
        description:
          'Use a quick one for short texts and simple questions, and a thorough one for contracts, calculations and plans. Your memory, files and tools are the same with each.',
      },
    ],
    notes: { lines: ['Which models you can choose depends on your account.'] },
  },
  {
    id: 'secondopinion',
    title: 'Second Opinion',
    icon: 'user',
    intro:
      'Let other models read the same question and compare what they say. You see where they agree, and where it’s worth a closer look.',
    subsections: [
      {
        heading: 'Ask for one',
        icon: 'plus',
        steps: [
          'Press the scales below an answer.',
          'Choose who should look at it.',
          'Read the comparison, and continue with the answer you trust most.',
        ],
      },
      {
        heading: 'Say it in the chat',
        icon: 'chat',
        commands: parseGuideCommands(
          'Get a second opinion on this',
          'Where do the answers differ?',
        ),
      },
    ],
    notes: { lines: ['Use it before decisions that are hard to take back.'] },
  },
  {
    id: 'confidence',
    title: 'Confidence Indicators',
    icon: 'shield',
    intro:
      'Factual answers can show how sure Quorvin is and what they’re based on, so you know when to check something yourself.',
    subsections: [
      {
        heading: 'Read the signs',
        icon: 'eye',
        description:
          'The bar below an answer shows how sure Quorvin is, as a percentage. The sources next to it link to the page, file or record the answer comes from. If there are none, the answer is based on what the model has learned, which may be out of date.',
      },
      {
        heading: 'Ask for more certainty',
        icon: 'search',
        commands: parseGuideCommands(
          'How sure are you?',
          'Where does that come from?',
          'Check this online',
        ),
      },
    ],
  },
  {
    id: 'voiceselection',
    title: 'Voice Selection',
    icon: 'speaker',
    intro:
      'Each persona has a voice. Listen to them and choose the one you’d like to hear all day.',
    subsections: [
      {
        heading: 'Choose a voice',
        icon: 'play',
        steps: [
          'Turn on spoken answers next to the message field, then open the voice settings there.',
          'Press play to hear a sample.',
          'Choose a voice; the next answer uses it.',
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
      'Dictate instead of typing, at the desk or on a ladder. What you say appears as text, which you can correct before you send it.',
    subsections: [
      {
        heading: 'Dictate a message',
        icon: 'mic',
        steps: [
          'Press the microphone next to the message field.',
          'Speak as you would to a person.',
          'Press it again, read the text, and send.',
        ],
      },
      {
        heading: 'Have a conversation',
        icon: 'chat',
        description:
          'In a voice conversation Quorvin listens, answers aloud and listens again, until you end it. Everything that was said is in the chat afterward.',
      },
    ],
    notes: { lines: ['Your browser or phone asks once for permission to use the microphone.'] },
  },
  {
    id: 'voiceplayback',
    title: 'Voice Playback (Text-to-Speech)',
    icon: 'play',
    intro: 'Have any answer read aloud while your hands or eyes are busy.',
    subsections: [
      {
        heading: 'Listen to an answer',
        icon: 'speaker',
        steps: ['Press the speaker below an answer.', 'Press it again to stop.'],
      },
      {
        heading: 'Ask for spoken answers',
        icon: 'chat',
        commands: parseGuideCommands(
          'Read that to me',
          'Summarize it in two sentences and read them aloud',
        ),
      },
    ],
    notes: { lines: ['On an iPhone, silent mode also silences answers.'] },
  },
]
