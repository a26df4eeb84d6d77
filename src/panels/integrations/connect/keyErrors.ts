/**
 * Turns a provider's error message into advice for the user. The provider key selects a set of
 * guidance, whose patterns are tried in order against the message, and a provider without guidance
 * gets its own message back.
 */
interface Guidance {
  /**
   * Patterns for the provider's error message, each with advice for the user. The first match is
   * used.
   */
  rules: readonly (readonly [words: RegExp, advice: string])[]
  /**
   * Used when no pattern matches, so a provider with guidance never shows its raw error.
   */
  fallback: string
}

/**
 * The order of the rules matters where a message fits several. For PayPal, "environment is
 * required" matches both the first and the second rule, and gets the advice about the environment.
 */
const GUIDANCE: Record<string, Guidance> = {
  stripe: {
    rules: [
      [
        /permission|forbidden/i,
        "That key doesn't have Customers → Read — edit the key in Stripe and try again.",
      ],
      [
        /expected prefix|stripe_api_key|required/i,
        'Paste the restricted key Stripe gave you. A live restricted key starts with rk_live_.',
      ],
      [
        /rejected the api key|authentication|invalid api key/i,
        'Stripe did not accept that key. Copy the restricted key again from Stripe and try once more.',
      ],
      [/rate-limit/i, 'Stripe is busy right now. Wait a minute, then try Connect again.'],
      [
        /having issues|timed out|connection/i,
        'Quorvin could not reach Stripe to check the key. Your key was not saved; please try again.',
      ],
    ],
    fallback:
      'Stripe could not verify that restricted key. Check the key and its Customers → Read permission, then try again.',
  },
  paypal: {
    rules: [
      [
        /environment/i,
        'Choose the PayPal account environment in Developer settings and try again.',
      ],
      [
        /client_id|client_secret|required/i,
        'Paste both the Client ID and Secret key from your PayPal app.',
      ],
      [
        /could not verify|credentials/i,
        'PayPal did not accept that Client ID and Secret key. Make sure the app is set to Live, copy both values again, and retry.',
      ],
    ],
    fallback:
      'Quorvin could not connect to PayPal. Your details were not saved; check both values and try again.',
  },
}

/**
 * Returns advice on what to do about a rejected key. If there is none for this provider, returns
 * the provider's own error message.
 */
export function explainProviderKeyError(providerKey: string, errorText: string): string {
  // Undefined for a provider that isn't listed, such as "jira", despite the declared record type.
  const guidance = GUIDANCE[providerKey]
  if (!guidance) return errorText.trim() || 'Connection failed'
  // The patterns have no `g` flag, so `test` keeps no position between calls and the shared
  // expressions can be reused.
  return guidance.rules.find(([pattern]) => pattern.test(errorText))?.[1] ?? guidance.fallback
}
