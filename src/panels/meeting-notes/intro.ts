import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './meeting-notes-hero.png'

export const HINT: HintContent = {
  tool: 'meeting-notes',
  what: 'Your meeting recordings, with transcripts, summaries, and next steps.',
  how: 'Record here or upload a file. Name the speakers once, then read or export the notes.',
  ask: '“What did we promise the Miltons in our last meeting?”',
}

export const WELCOME: WelcomeContent = {
  tool: 'meetings',
  picture,
  label: 'Meeting Notes',
  title: 'Listen now, get notes later',
  description:
    'Record a meeting or upload a recording. Quorvin notes who said what, what was decided, and who’s doing what next.',
  steps: [
    ['Record or upload', 'Record on this device, or upload an audio file.'],
    ['Name the speakers', 'Do it once for an easy-to-read transcript.'],
    ['Use the notes', 'Read the summary, or export it to share with others.'],
  ],
  note: 'Ask everyone in the room before you record. In many places, it’s required by law.',
}
