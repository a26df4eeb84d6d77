import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './files-hero.png'

export const HINT: HintContent = {
  tool: 'my-files',
  what: 'Everything you’ve uploaded and everything Quorvin has made for you.',
  how: 'Search by name or topic. Open a file to preview it, or attach it to a message to work on it with Quorvin.',
  ask: '“Find the Harbor Street quote and shorten it by two pages.”',
}

export const UPLOADS_WELCOME: WelcomeContent = {
  tool: 'uploads',
  picture,
  label: 'Files · Uploads',
  title: 'Add files for Quorvin to use',
  description: 'Add documents, images, and recordings here to use them in any conversation.',
  steps: [
    ['Upload', 'Choose files or drop them here.'],
    ['Let Quorvin read them', 'It only takes a moment.'],
    ['Use them', 'Attach a file to a message, or just ask about it.'],
  ],
  note: 'When you share files with a project, everyone in it can open them.',
}

export const OUTPUTS_WELCOME: WelcomeContent = {
  tool: 'outputs',
  picture,
  label: 'Files · Outputs',
  title: 'Files Quorvin makes for you',
  description: 'Documents, images, tables, and pages from your conversations appear here.',
  steps: [
    ['Ask for something', 'A quote, a poster, or a table of last month’s sales.'],
    ['Find it here', 'It’s saved automatically, along with earlier versions.'],
    ['Take it further', 'Download it, share it, or ask for a change.'],
  ],
  note: 'Say “make it shorter” in the chat, and the new version will appear here, too.',
}
