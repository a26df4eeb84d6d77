import type { HelpGuideTopic } from '../catalog.ts'
import { parseGuideCommands } from './parseGuideCommands.ts'

export const create: readonly HelpGuideTopic[] = [
  {
    id: 'creatives',
    title: 'Creatives',
    icon: 'wand',
    intro:
      'Design flyers, signs, ads, mockups, and more. Describe what you need or start from a layout in your own colors, then edit, print, or share it.',
    subsections: [
      {
        heading: 'Start a design',
        icon: 'plus',
        commands: parseGuideCommands(
          'Make a flyer for our [offer]',
          'Design a yard sign with our phone number',
          'Turn this photo into an ad',
        ),
      },
      {
        heading: 'Stay on brand',
        icon: 'star',
        steps: [
          'Open Creatives → Brand Kits.',
          'Add your logo, colors and fonts.',
          'Choose the kit in any design to apply your branding.',
        ],
      },
      {
        heading: 'Get opinions',
        icon: 'chat',
        description:
          'Share a page with a project so its members can mark a spot and leave comments, even from their phones. Comments stay next to the design until they’re resolved.',
      },
    ],
    notes: {
      lines: ['To design, you’ll need a screen larger than a phone. Reviews work on any device.'],
    },
  },
  {
    id: 'images',
    title: 'Image Generation',
    icon: 'image',
    intro:
      'Describe an image and Quorvin will create it. Then keep asking for changes until it’s right.',
    subsections: [
      {
        heading: 'Make an image',
        icon: 'sparkles',
        commands: parseGuideCommands(
          'Create an image of [scene]',
          'Draw a logo idea for [company]',
          'Make an image for a post about [topic]',
        ),
        examples: [
          '“A red brick bakery on a rainy morning, warm light in the windows, landscape format”',
          '“Same scene, but from across the street”',
        ],
      },
      {
        heading: 'Change a photo',
        icon: 'pencil',
        commands: parseGuideCommands(
          'Remove the car from this photo',
          'Make the sky blue',
          'Show this house with a green roof',
        ),
      },
    ],
    notes: { lines: ['Your finished images appear in Files, ready to use in Creatives.'] },
  },
  {
    id: 'videos',
    title: 'Video Generation',
    icon: 'video',
    intro:
      'Turn a few lines and photos into a short video with voiceover, captions, and music. You’ll see the plan before any footage is created.',
    subsections: [
      {
        heading: 'Make a video',
        icon: 'plus',
        commands: parseGuideCommands(
          'Make a short video about [topic]',
          'Turn these photos into a [number]-second video',
        ),
      },
      {
        heading: 'Review the plan first',
        icon: 'eye',
        description:
          'The plan shows every shot and its script. Edit anything you like, then select “Confirm & generate” when it’s ready. You won’t use any credits until then.',
      },
      {
        heading: 'Change a single shot',
        icon: 'pencil',
        commands: parseGuideCommands('Shorten my video to [number] seconds', 'Use calmer music'),
      },
    ],
    notes: {
      lines: [
        'Videos take a few minutes. Keep working, and you’ll get a notification when yours is ready.',
      ],
    },
  },
  {
    id: 'filegeneration',
    title: 'File Generation',
    icon: 'document',
    intro:
      'Ask for a document, PDF, spreadsheet, or presentation, and you’ll get a file that opens in standard apps.',
    subsections: [
      {
        heading: 'Get a file',
        icon: 'plus',
        commands: parseGuideCommands(
          'Make a PDF of this answer',
          'Put these numbers in a spreadsheet',
          'Make a [number]-slide presentation about [topic]',
          'Put this checklist in a Word document',
        ),
      },
      {
        heading: 'Request changes',
        icon: 'pencil',
        commands: parseGuideCommands('Make it two pages shorter', 'Add a totals column'),
        description:
          'Each change creates a new version. The previous one stays in Files in case you need it.',
      },
    ],
  },
  {
    id: 'estimates',
    title: 'Estimates & Company Documents',
    icon: 'dollar',
    intro:
      'Create branded estimates, proposals, and contracts with prices and terms from My Company. You can edit every section before your customer sees it.',
    subsections: [
      {
        heading: 'Make a document',
        icon: 'plus',
        commands: parseGuideCommands(
          'Create a [work] estimate for [Name]',
          'Write a proposal for [project]',
          'Use our maintenance contract for [Company]',
        ),
      },
      {
        heading: 'Make a template',
        icon: 'star',
        steps: [
          'Open My Company → Document Templates.',
          'Add a template, or build one from a PDF or Word file.',
          'Arrange the sections and choose your colors.',
        ],
      },
    ],
    notes: {
      lines: [
        'Go to My Company → AI Agent to choose whether Quorvin creates estimates and whether your team has to approve them.',
      ],
    },
  },
  {
    id: 'docreview',
    title: 'Document Review & Conformance',
    icon: 'eye',
    intro:
      'Get a close read of a contract, bid, or spec, with risks, gaps, and unusual clauses listed from most to least serious. You’ll also see where each one appears on the page.',
    subsections: [
      {
        heading: 'Review a document',
        icon: 'search',
        steps: [
          'Select “+” next to the message field, then choose “Review Contract or Document.”',
          'Choose a file and say what to focus on.',
          'Read the findings alongside the page.',
        ],
      },
      {
        heading: 'Ask about it',
        icon: 'chat',
        commands: parseGuideCommands(
          'What happens if we finish late?',
          'Is anything missing that we usually include?',
          'List what we should ask before we sign',
        ),
      },
      {
        heading: 'Get a second opinion',
        icon: 'user',
        description:
          'Have other AI models review the same document. Their findings are added to the same list.',
      },
    ],
    notes: { lines: ['A review helps you ask the right questions. It isn’t legal advice.'] },
  },
  {
    id: 'sandbox',
    title: 'Code Sandbox',
    icon: 'code',
    intro:
      'Quorvin writes small programs and runs them in a sandbox, so numbers are calculated, not guessed. You can also try out pages right away.',
    subsections: [
      {
        heading: 'Run the numbers',
        icon: 'play',
        commands: parseGuideCommands(
          'Calculate the payments on a $[amount] loan',
          'Build a simple roof area calculator',
          'Find duplicates in this list',
        ),
      },
    ],
    notes: {
      lines: ['Code in the sandbox can’t access your account, your files, or the internet.'],
    },
  },
  {
    id: 'splitview',
    title: 'Code View (Split Layout)',
    icon: 'list',
    intro:
      'Pages and code that Quorvin writes open next to the conversation, so you can chat on one side and see the result on the other.',
    subsections: [
      {
        heading: 'Work side by side',
        icon: 'eye',
        steps: [
          'Click a long code block in a response, or select “Preview” above a page.',
          'Ask for changes in the chat, and the view updates.',
          'Drag the divider to give either side more room.',
        ],
      },
      {
        heading: 'Keep the result',
        icon: 'folder',
        description:
          'Save the code to Files, copy it, or download it. Earlier versions stay in the conversation, so you can always go back.',
      },
    ],
  },
  {
    id: 'files',
    title: 'File Uploads',
    icon: 'folder',
    intro:
      'Attach documents, spreadsheets, images, and more to a message, then ask about them. Anything you upload stays in Files for later.',
    subsections: [
      {
        heading: 'Attach a file',
        icon: 'plus',
        steps: [
          'Drag files into the chat, or select “+” next to the message field and choose “Add Files or Photos.”',
          'Wait for the file to upload.',
          'Type your question and send it.',
        ],
      },
      {
        heading: 'Supported Formats',
        icon: 'document',
        steps: [
          'Quorvin loads the current supported formats from the server when this guide opens.',
        ],
      },
      {
        heading: 'Ask about files',
        icon: 'search',
        commands: parseGuideCommands(
          'Summarize this document',
          'What are the monthly totals in this table?',
          'Find the file about [topic]',
        ),
      },
    ],
    notes: {
      lines: [
        'Drag and drop or use the paperclip icon to upload',
        'Quorvin checks the current file limits when you select files.',
        'Uploaded files are saved to your account and can be referenced later',
      ],
    },
  },
]
