import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './website-manager-hero.png'

export const HINT: HintContent = {
  tool: 'website-manager',
  what: 'Manage pages, posts, and events for websites you connect or host here.',
  how: 'Choose a website and say what you want to change. You’ll always see a preview before it’s published.',
  ask: '“Update the hours on our website.”',
}

export const WELCOME: WelcomeContent = {
  tool: 'websites',
  picture,
  label: 'Websites',
  title: 'Change your website just by asking',
  description:
    'Connect your website or have one hosted here. Then edit pages, posts, and events without opening another tool.',
  steps: [
    ['Connect or create', 'Connect your existing site or start a new one.'],
    ['Ask for a change', 'Say what you’d like to change, and on which page.'],
    ['Preview, then publish', 'See your changes before your visitors do.'],
  ],
  note: 'Manage several websites from one account.',
}
