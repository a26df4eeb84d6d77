import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './website-manager-hero.png'

export const HINT: HintContent = {
  tool: 'website-manager',
  what: 'Your websites: pages, posts and events, connected or hosted here.',
  how: 'Choose a website and what you want to change. You always see the result before it’s published.',
  ask: '“Put our new opening hours on the website.”',
}

export const WELCOME: WelcomeContent = {
  tool: 'websites',
  picture,
  label: 'Websites',
  title: 'Change your website just by asking',
  description:
    'Connect a website, or have one hosted here. Then edit pages, posts and events without opening another tool.',
  steps: [
    ['Connect or create', 'Connect the site you have, or start a new one.'],
    ['Ask for a change', 'Say what should be different and on which page.'],
    ['Preview, then publish', 'You see the result before your visitors do.'],
  ],
  note: 'One account can manage several websites.',
}
