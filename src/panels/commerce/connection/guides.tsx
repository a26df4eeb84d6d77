/*
 * Renders the setup instructions that stand above the fields of the connection form. Both guides
 * pass their steps to CommerceSetupGuide, which numbers them in one shared layout. The Shopify
 * guide also adds a card for each scope profile, whose text can be copied to the clipboard. Key
 * prefixes, example domain and scopes come from scopes.ts, so the instructions and the form's
 * placeholders use the same values.
 */
import type { ReactNode } from 'react'
import { useCopyToClipboard } from '../../../kit/data/index.ts'
import { Button, Notice, NewTabLink, Section } from '../../../kit/ui/index.ts'
import {
  APP_HOME,
  CONSUMER_KEY_PREFIX,
  CONSUMER_SECRET_PREFIX,
  EXAMPLE_DOMAIN,
  SCOPE_PROFILES,
  SCOPE_REFERENCE,
  TOKEN_PREFIX,
} from './scopes.ts'

interface SetupGuideProps {
  title: string
  /**
   * Plain texts and formatted fragments can be mixed. The position in this list gives the step its
   * number.
   */
  steps: readonly ReactNode[]
  /**
   * Placed after the numbered steps and inside the same section.
   */
  children?: ReactNode
}

/**
 * Positions can serve as keys because the steps are fixed in the code. Steps that are added,
 * removed or reordered while the guide is displayed would need keys of their own.
 */
const CommerceSetupGuide = ({ title, steps, children }: SetupGuideProps) => (
  <Section title={title} icon="book" hidesTitleFromAssistant className="qv-commerce-guide">
    <ol>
      {steps.map((step, index) => (
        // oxlint-disable-next-line react/no-array-index-key -- The steps never change.
        <li key={index}>{step}</li>
      ))}
    </ol>
    {children}
  </Section>
)

/**
 * Has no children, so its section ends with the last step. That step refers to the fields "below",
 * so the guide must stay above them in WooCommerceFields.
 */
export const WooCommerceGuide = () => (
  <CommerceSetupGuide
    title="WooCommerce setup · about 5 minutes"
    steps={[
      <>
        In WordPress, open <b>WooCommerce → Settings → Advanced → REST API</b>.
      </>,
      <>
        Click <b>Add key</b>. Use <b>Quorvin</b> as the description and select an administrator
        user.
      </>,
      <>
        Choose <b>Read</b>. Use Read/Write only if you intend to enable separately approved Commerce
        writes.
      </>,
      <>
        Click <b>Generate API key</b>, then copy the <code>{CONSUMER_KEY_PREFIX}</code> consumer key
        and <code>{CONSUMER_SECRET_PREFIX}</code> consumer secret. WordPress shows the secret once.
      </>,
      'Paste the public HTTPS store URL and key pair below.',
    ]}
  />
)

/**
 * The steps mention "Full Quorvin Commerce" and "Monitoring only" as fixed text, while the cards
 * take their titles from SCOPE_PROFILES. Renaming a profile therefore requires a change in the
 * steps too. The steps also point to the profiles and the input fields as being below, which
 * depends on the cards being passed as children and on the guide standing first in ShopifyFields.
 */
export const ShopifyGuide = () => (
  <CommerceSetupGuide
    title="Shopify setup · about 10 minutes"
    steps={[
      <>
        Open Shopify’s <b>Dev Dashboard</b>, choose{' '}
        <b>Apps → Create app → Start from Dev Dashboard</b>, name the app, and create it. You do not
        need Shopify CLI for this connection.
      </>,
      <>
        Open <b>Versions → Create version</b>. Set <b>App URL</b> to <code>{APP_HOME}</code>, turn{' '}
        <b>Embed app in Shopify admin</b> off, and leave <b>Preferences URL</b> blank.
      </>,
      <>
        Choose the newest <b>Webhooks API version</b>. Quorvin does not require Shopify webhooks for
        this connection.
      </>,
      <>
        Under <b>API access → Scopes</b>, paste one exact profile shown below. Use{' '}
        <b>Full Quorvin Commerce</b> for the currently enabled confirmed refund,
        inventory-adjustment, and product-draft workflows; use <b>Monitoring only</b> when no
        Shopify writes should be possible.
      </>,
      <>
        Leave <b>Optional scopes</b> blank, leave <b>Use legacy install flow</b> off, and leave{' '}
        <b>Redirect URLs</b> blank. Do not enable POS or App proxy.
      </>,
      <>
        Click <b>Release</b>. From the app’s <b>Home</b> page, click <b>Install app</b>, select the
        store, review the requested permissions, and install it.
      </>,
      <>
        Open <b>Settings</b> and copy the <b>Client ID</b> and <b>Client secret</b>. Paste both
        below with the permanent <code>{EXAMPLE_DOMAIN}</code> domain. Quorvin refreshes Shopify’s
        24-hour access token automatically.
      </>,
      <>
        Do not select <code>read_all_orders</code> for normal setup. Shopify supplies the latest 60
        days with <code>read_orders</code>; older order access requires separate Shopify approval.
      </>,
      <>
        If this is an older admin-created custom app, you may instead use its one-time{' '}
        <code>{TOKEN_PREFIX}</code> Admin API access token.
      </>,
    ]}
  >
    {SCOPE_PROFILES.map((profile) => (
      <ScopeProfileCard key={profile.key} profile={profile} />
    ))}
    <p>
      Shopify may require the store owner to approve order/customer access. Request only the profile
      you intend to use. See Shopify’s{' '}
      <NewTabLink href={SCOPE_REFERENCE}>access-scope reference</NewTabLink>.
    </p>
  </CommerceSetupGuide>
)

/**
 * The type is taken from the SCOPE_PROFILES list itself, so the card accepts its entries without a
 * separate interface.
 */
function ScopeProfileCard({ profile }: { profile: (typeof SCOPE_PROFILES)[number] }) {
  // Called once per card, so copying one profile doesn't change the button of the other. This is
  // why the card is a component and not markup inside the loop of ShopifyGuide.
  const { result, resultIcon, copy } = useCopyToClipboard()
  // Compares with the exact text that the hook reports, so a different wording there would make a
  // successful copy look like a failure.
  const isCopied = result === 'Copied'
  // There are three cases: null shows no outcome, "Copied" changes the button text, and any other
  // result shows the error notice.
  const hasFailed = result !== null && !isCopied
  // The scopes stay visible as text next to the button, because the error notice asks the user to
  // select and copy them by hand. The accessible label includes the profile title, since the
  // visible button text is the same on both cards.
  return (
    <div className="qv-commerce-scopes qv-shape-container">
      <strong>{profile.title}</strong>
      <p>{profile.description}</p>
      <Button
        size="small"
        icon={resultIcon ?? undefined}
        aria-label={`${isCopied ? 'Copied' : 'Copy scopes'}: ${profile.title}`}
        onClick={() => void copy(profile.scopes)}
      >
        {isCopied ? 'Copied' : 'Copy scopes'}
      </Button>
      <code>{profile.scopes}</code>
      {hasFailed && (
        <Notice tone="error">
          Your browser did not allow Quorvin to copy the Shopify scopes. Select the scope text and
          copy it manually.
        </Notice>
      )}
    </div>
  )
}
