import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './commerce-desk-hero.png'

export const HINT: HintContent = {
  tool: 'commerce-desk',
  what: 'Orders, inventory, customers, and payouts from your online store.',
  how: 'Connect a store with its own credentials, then see what needs attention or ask about an order.',
  ask: '“Which products will run out before the weekend?”',
  setup: [
    {
      vendor: 'Shopify',
      steps: [
        'Sign in to your Shopify admin as the store owner.',
        'Go to Settings > Apps and sales channels > Develop apps.',
        'Create an app and name it Quorvin.',
        'Paste one of the scope lists from the connection card into the app’s scopes, then save.',
        'Install the app in your store.',
        'Copy its client ID and client secret, or its access token.',
        'Enter them in the connection card along with your store’s myshopify.com address.',
      ],
    },
    {
      vendor: 'WooCommerce',
      steps: [
        'In your WordPress admin, go to WooCommerce > Settings > Advanced > REST API.',
        'Add a key for an administrator with Read/Write permissions.',
        'Copy the consumer key and consumer secret. They’re shown only once.',
        'Enter them in the connection card along with your store’s address.',
      ],
    },
  ],
}

export const WELCOME: WelcomeContent = {
  tool: 'commerce',
  picture,
  label: 'Commerce Desk',
  title: 'Your store at a glance',
  description:
    'Connect your online store to see orders, inventory, and payouts here. Ask about them the way you’d ask a coworker.',
  steps: [
    ['Connect the store', 'The setup guide shows where to find your credentials.'],
    ['See what needs attention', 'Late orders, low stock, and unusual payments come first.'],
    ['Ask', 'Quorvin looks things up and prepares any changes you want.'],
  ],
  note: 'Refunds and inventory changes need your approval.',
}
