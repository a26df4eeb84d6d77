import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './commerce-desk-hero.png'

export const HINT: HintContent = {
  tool: 'commerce-desk',
  what: 'Orders, stock, customers and payouts of your online store.',
  how: 'Connect a store with its own access details, then look at what needs attention or ask about an order.',
  ask: '“Which products will run out before the weekend?”',
  setup: [
    {
      vendor: 'Shopify',
      steps: [
        'Sign in to your Shopify admin as the store’s owner.',
        'Open Settings, then “Apps and sales channels”, then “Develop apps”.',
        'Create an app and name it Quorvin.',
        'Paste one of the scope lists from the connection card into the app’s scopes, and save.',
        'Install the app in your store.',
        'Copy its client ID and client secret, or its access token.',
        'Enter them in the connection card along with your store’s myshopify.com address.',
      ],
    },
    {
      vendor: 'WooCommerce',
      steps: [
        'In your WordPress admin open WooCommerce, then Settings, then Advanced, then “REST API”.',
        'Add a key for an administrator, with permission to read and write.',
        'Copy the consumer key and the consumer secret: they’re shown only once.',
        'Enter them in the connection card along with your store’s address.',
      ],
    },
  ],
}

export const WELCOME: WelcomeContent = {
  tool: 'commerce',
  picture,
  label: 'Commerce Desk',
  title: 'Your store, in plain words',
  description:
    'Connect your online store and see orders, stock and payouts here. Ask about them the way you’d ask a colleague.',
  steps: [
    ['Connect the store', 'The guide next to it shows where to find the access details.'],
    ['See what needs attention', 'Late orders, low stock and odd payments come first.'],
    ['Ask', 'Quorvin looks things up and prepares what you want to change.'],
  ],
  note: 'Refunds and stock changes wait for your confirmation.',
}
