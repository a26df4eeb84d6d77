import { useState } from 'react'
import { useCopyToClipboard, useLoad } from '../../../kit/data/index.ts'
import {
  Button,
  EmptyState,
  FieldGrid,
  HelpPopover,
  HintText,
  Notice,
  RecordOrStatus,
  Section,
  StatisticCard,
  StatisticCards,
  TextField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { createHttpClient, getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { flag, number, type Read, object, text } from '../../../lib/read.ts'

const readSummary = object({
  /** True while the referral program is paused. */
  unavailable: flag,
  code: text,
  invite_url: text,
  max_credit_cents: number,
  pending_referrals: number,
  credited_referrals: number,
})

type ReferralSummary = Read<typeof readSummary>

const request = createHttpClient({
  errorMessageSources: ['error'],
  ...getDefaultErrorMessageOptions('Could not load your referral code.'),
})

/** Tab with the user's referral code and the credits that it has earned. */
export function FriendsAndFamily() {
  const summary = useLoad(
    ['referrals'],
    (signal) => request('/api/referrals/me', { signal, read: readSummary, retry419: true }),
    { reloadOnPageReturn: true },
  )
  return (
    <RecordOrStatus loadState={summary} shape="rows">
      {(referrals) =>
        referrals.unavailable ? (
          <EmptyState
            icon="heart"
            title="Friends & Family is temporarily unavailable while Quorvin finishes an update."
            text="Try again shortly."
          />
        ) : (
          <ReferralLinkSection {...referrals} />
        )
      }
    </RecordOrStatus>
  )
}

function ReferralLinkSection(props: ReferralSummary) {
  const { code, invite_url: link, max_credit_cents: cents } = props
  const { result, copy } = useCopyToClipboard(2500)
  // `result` disappears after 2.5 seconds, but this error stays until the link has been copied.
  const [hasCopyFailed, setCopyFailed] = useState(false)
  const copyReferralLink = async () => {
    if (link) setCopyFailed(!(await copy(link)))
  }
  return (
    <Section toolGroup="pf" icon="heart" title="Friends & Family">
      <HelpPopover title="Friends & Family">
        <HintText className="qv-profile-small-print">
          Codes are for new accounts on paid plans. They can’t be used for self-referrals, and your
          account has to be active when the credit is earned. Annual signups still count one monthly
          user or seat value.
        </HintText>
      </HelpPopover>
      <div className="qv-profile-gift qv-shape-container">
        <strong>Give a month, get up to a month.</strong>
        <HintText>
          Your friend gets one user or seat month on the plan they choose. After their first
          successful paid invoice, your account earns a credit of up to ${Math.round(cents / 100)}:
          the lower of the two accounts’ monthly user or seat values. A team reward covers one seat,
          not a whole company subscription.
        </HintText>
      </div>
      {hasCopyFailed && (
        <Notice tone="error">
          Your browser could not copy the link. Select it below and copy it manually.
        </Notice>
      )}
      <FieldGrid columns={2}>
        <TextField
          label="Your referral code"
          readOnly
          value={code}
          onChange={doNothing}
          assistantFieldName="referralCode"
        />
        <TextField
          label="Your invite link"
          readOnly
          value={link}
          onChange={doNothing}
          assistantFieldName="inviteLink"
        />
      </FieldGrid>
      <Toolbar>
        <Button tone="primary" icon="link" onClick={() => void copyReferralLink()}>
          {result === 'Copied' ? result : 'Copy Invite'}
        </Button>
      </Toolbar>
      <StatisticCards>
        <StatisticCard label="Pending" value={props.pending_referrals} />
        <StatisticCard label="Credits earned" value={props.credited_referrals} />
      </StatisticCards>
    </Section>
  )
}

const doNothing = () => {}
