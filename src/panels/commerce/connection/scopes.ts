/**
 * Holds the Shopify scope profiles and the links, examples and key prefixes that the setup guides
 * and the connection form display. The monitoring profile joins this list with commas, giving
 * "read_orders,read_products" and so on without spaces. The full profile is written out as its own
 * text, so a scope added here doesn't reach it.
 */
const READ_SCOPES = [
  'read_orders',
  'read_products',
  'read_inventory',
  'read_locations',
  'read_customers',
  'read_shopify_payments_accounts',
  'read_shopify_payments_payouts',
]

/**
 * Sets of access rights for a Shopify app, in the format in which users paste them into Shopify's
 * scopes field.
 */
export const SCOPE_PROFILES = [
  {
    key: 'full',
    title: 'Full Quorvin Commerce · recommended for this deployment',
    description:
      'Reads Commerce data and permits only Quorvin’s separately confirmed refund, inventory-adjustment, and product-draft workflows.',
    scopes:
      'read_orders,write_orders,read_products,write_products,read_inventory,write_inventory,read_locations,read_customers,read_shopify_payments_accounts,read_shopify_payments_payouts',
  },
  {
    key: 'read',
    title: 'Monitoring only · no Shopify writes',
    description:
      'Orders, products, inventory, locations, customers, and Shopify Payments visibility only.',
    scopes: READ_SCOPES.join(','),
  },
] as const

export const APP_HOME = 'https://shopify.dev/apps/default-app-home'
export const SCOPE_REFERENCE = 'https://shopify.dev/docs/api/usage/access-scopes'
/**
 * Serves as the placeholder of the domain field and as the example in the Shopify steps.
 */
export const EXAMPLE_DOMAIN = 'your-store.myshopify.com'
export const EXAMPLE_STORE = 'https://shop.example.com'
/**
 * This and the two prefixes below are display hints: placeholders append "…" to them to show how a
 * key begins.
 */
export const TOKEN_PREFIX = 'shpat_'
export const CONSUMER_KEY_PREFIX = 'ck_'
export const CONSUMER_SECRET_PREFIX = 'cs_'
