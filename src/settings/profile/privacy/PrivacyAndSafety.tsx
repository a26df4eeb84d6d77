import { useActionRunner, useLoad } from '../../../kit/data/index.ts'
import {
  Button,
  HintText,
  List,
  ListOrStatus,
  NewTabLink,
  RecordOrStatus,
  Row,
  Section,
  useToast,
} from '../../../kit/ui/index.ts'
import { shellAssetUrl } from '../../../lib/urls.ts'
import { AccountRemovalSection } from './AccountRemovalSection.tsx'
import { MemberRemovalRequests } from './MemberRemovalRequests.tsx'
import { setUserBlocked, loadBlockedUsers, loadPrivacyOptions } from './privacy.ts'

/** Tab with information about privacy, blocked teammates and the removal of the user's account. */
export function PrivacyAndSafety() {
  const options = useLoad(['privacy options'], loadPrivacyOptions)
  return (
    <>
      <Section title="Your privacy at Quorvin" isCollapsedOnPhone toolGroup="pf">
        <PrivacySummary />
      </Section>
      <RecordOrStatus loadState={options} shape="rows">
        {(loadedOptions) => (
          <>
            {loadedOptions.teams && (
              <Section toolGroup="pf" icon="ban" title="Blocked teammates" mountOnOpen>
                <BlockedTeammates />
              </Section>
            )}
            {loadedOptions.can_manage_company_requests && <MemberRemovalRequests />}
            <AccountRemovalSection options={loadedOptions} onSent={options.reload} />
          </>
        )}
      </RecordOrStatus>
    </>
  )
}

const PrivacySummary = () => (
  <div className="qv-profile-part">
    <h3 className="qv-profile-heading">Your privacy at Quorvin</h3>
    <p>
      <strong>No model training.</strong> Quorvin does not use your content to train AI models, nor
      do its AI providers under its API agreements. Some providers may keep data for a while for
      security or legal reasons, depending on provider and model.
    </p>
    <p>
      <strong>Teams work like company email.</strong> Conversations are private from coworkers
      unless they are shared or part of a Project. The company owns its business communications, and
      the account holder can review them. People at Quorvin do not routinely read conversations.
    </p>
    <p>
      <strong>Extra protection when needed.</strong> For law firms, medical practices and other
      sensitive work, the optional Confidential Mode restricts AI providers and models, and limits
      features such as image and video creation. Retention depends on the configured provider
      agreements.
    </p>
    <p>
      <NewTabLink href={shellAssetUrl('/privacy-policy')}>Privacy policy</NewTabLink>
    </p>
  </div>
)

function BlockedTeammates() {
  const blocks = useLoad(['safety blocks'], loadBlockedUsers)
  const action = useActionRunner()
  const toast = useToast(Infinity)
  const blockedIds = blocks.data?.blocked_ids ?? []
  const blockOrUnblockTeammate = (id: number, name: string, shouldBlock: boolean) =>
    action.run('block', name, async () => {
      await setUserBlocked(id, shouldBlock)
      toast(
        shouldBlock
          ? 'Blocked. Direct messages and direct conversation/response shares are stopped. Project membership is unchanged.'
          : 'Unblocked. Previous conversation invitations are not restored automatically.',
      )
      // Update the list immediately, because reloading it may fail.
      blocks.setData((current) => ({
        ...current,
        blocked_ids: shouldBlock ? [...blockedIds, id] : blockedIds.filter((other) => other !== id),
      }))
      await blocks.reload()
    })
  return (
    <>
      <HintText>
        Block direct messages, response shares and direct conversation invitations. Existing
        messages remain reportable. Shared project membership and company access are unchanged.
      </HintText>
      <ListOrStatus
        loadState={blocks}
        actionRunner={action}
        count={blocks.data?.people.length ?? 0}
        empty={{ icon: 'person', title: 'There’s no one else on your team yet.' }}
      >
        <List>
          {blocks.data?.people.map(({ id, name }) => {
            const isBlocked = blockedIds.includes(id)
            return (
              <Row key={id} title={name} note={isBlocked && 'Blocked'}>
                <Button
                  size="small"
                  disabled={action.busy}
                  aria-label={`${isBlocked ? 'Unblock' : 'Block'} ${name}`}
                  onClick={() => void blockOrUnblockTeammate(id, name, !isBlocked)}
                >
                  {isBlocked ? 'Unblock' : 'Block'}
                </Button>
              </Row>
            )
          })}
        </List>
      </ListOrStatus>
    </>
  )
}
