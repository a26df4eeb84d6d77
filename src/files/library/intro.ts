import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './files-hero.png'

export const HINT: HintContent = {
  tool: 'my-files',
  what: 'Everything you’ve uploaded and everything Quorvin has made for you.',
  how: 'Search by name or topic, open a file to look inside, and attach it to a message to work with it.',
  ask: '“Find the Harbor Street quote and make it two pages shorter.”',
}

export const UPLOADS_WELCOME: WelcomeContent = {
  tool: 'uploads',
  picture,
  label: 'Files · Uploads',
  title: 'Give Quorvin something to read',
  description:
    'You can use the documents, pictures and recordings you add here in any conversation.',
  steps: [
    ['Upload', 'Choose files, or drop them here.'],
    ['Let Quorvin read them', 'It only takes a moment.'],
    ['Use them', 'Attach a file to a message, or just ask about it.'],
  ],
  note: 'Everyone in a project can open the files you share with it.',
}

export const OUTPUTS_WELCOME: WelcomeContent = {
  tool: 'outputs',
  picture,
  label: 'Files · Outputs',
  title: 'What Quorvin has made for you',
  description: 'Documents, pictures, tables and pages from your conversations are kept here.',
  steps: [
    ['Ask for something', 'A quote, a poster, a table of last month’s sales.'],
    ['Find it here', 'It’s saved automatically, along with earlier versions.'],
    ['Take it further', 'Download it, share it, or ask for a change.'],
  ],
  note: 'Say “make it shorter” in the chat, and the new version shows up here, too.',
}
