/*
 * Checks which advice `explainProviderKeyError` gives for sample error texts. Each row has a
 * provider key, an error text and a pattern that the returned advice must match.
 */
import { expect, test } from 'vitest'
import { explainProviderKeyError } from './keyErrors.ts'

// "Hm." and PayPal's "Connection failed" match no rule, so they cover the fallbacks. The Jira rows
// cover a provider without guidance, whose text is trimmed, or replaced if it is empty.
test.each([
  ['stripe', 'This key is Forbidden here', /doesn't have Customers → Read/],
  ['stripe', 'The stripe_api_key field is required.', /Paste the restricted key/],
  ['stripe', 'Stripe rejected the API key.', /did not accept that key/],
  ['stripe', 'Rate-limit reached', /busy right now/],
  ['stripe', 'Connection failed', /could not reach Stripe/],
  ['stripe', 'Hm.', /could not verify that restricted key/],
  ['paypal', 'The client_id is required.', /Paste both/],
  ['paypal', 'Unknown environment', /account environment/],
  ['paypal', 'Could not verify these', /did not accept that Client ID/],
  ['paypal', 'Connection failed', /could not connect to PayPal/],
  ['jira', ' No such site. ', /^No such site\.$/],
  ['jira', '', /^Connection failed$/],
])(
  'if connecting %s fails with the error “%s”, the user gets advice on what to do',
  (key, text, advice) => {
    expect(explainProviderKeyError(key, text)).toMatch(advice)
  },
)
