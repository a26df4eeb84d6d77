import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './meeting-notes-hero.png'

export const HINT: HintContent = {
  tool: 'meeting-notes',
  what: 'Recordings of your meetings, with a transcript, a summary and the next steps.',
  how: 'Record here or upload a file. Name the speakers once, then read or export the notes.',
  ask: '“What did we promise the Miltons in our last meeting?”',
}

export const WELCOME: WelcomeContent = {
  tool: 'meetings',
  picture,
  label: 'Meeting Notes',
  title: 'Listen now, have the notes later',
  description:
    'Record a meeting or upload a recording. Quorvin writes down who said what, what was decided and who does what next.',
  steps: [
    ['Record or upload', 'Start here on your device, or bring an audio file.'],
    ['Name the speakers', 'Once, so that the transcript reads well.'],
    ['Use the notes', 'Read the summary, or export it for everyone else.'],
  ],
  note: 'Ask everyone in the room before you record. In many places, the law requires it.',
}
