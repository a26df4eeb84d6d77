import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './files-hero.png'

export const HINT: HintContent = {
  tool: 'my-files',
  what: 'Everything that you have uploaded and everything that Quorvin has made for you.',
  how: 'Search by name or by what a file is about, press it to look inside, and attach it to a message to work with it.',
  ask: '“Find the Harbor Street quote and make it two pages shorter.”',
}

export const UPLOADS_WELCOME: WelcomeContent = {
  tool: 'uploads',
  picture,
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
}

export const OUTPUTS_WELCOME: WelcomeContent = {
  tool: 'outputs',
  picture,
  label: 'Files · Outputs',
  title: 'What Quorvin has made for you',
  description: 'Documents, pictures, tables and pages from your conversations are kept here.',
  steps: [
    ['Ask for something', 'A quote, a poster, a table of last month’s sales.'],
    ['Find it here', 'It is saved by itself, with its earlier versions.'],
    ['Take it further', 'Download it, share it, or ask for a change.'],
  ],
  note: 'Say “make it shorter” in the chat, and the next version comes here too.',
}
