import { use } from 'react'
import type { IconName } from '../../../kit/icons/index.ts'
import { Button, ButtonLink, List, Menu, NewTabLink, Row } from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { parseWebsiteUrl } from '../../../lib/urls.ts'
import { isPlanResourceAvailable, resourceDisplayName } from '../plans.ts'
import type { PlanResource } from '../linkedRecords.ts'
import { AttachmentsContext } from './PlanAttachmentsProvider.tsx'

/** Files, web pages and conversations that are linked to a plan or an entry. */
export const ResourceList = ({ resources }: { resources: readonly PlanResource[] | undefined }) =>
  Boolean(resources?.length) && (
    <List aria-label="Files and links" className="qv-plan-links">
      {resources?.map((resource) => (
        <PlanResourceRow key={resource.id} resource={resource} />
      ))}
    </List>
  )

function PlanResourceRow({ resource }: { resource: PlanResource }) {
  const actions = use(AttachmentsContext)
  const name = resourceDisplayName(resource)
  const isResourceAvailable = isPlanResourceAvailable(resource)
  const isOrigin = resource.link_role === 'origin_thread'
  const role = isOrigin ? 'Original conversation' : titleCaseKey(resource.link_role)
  return (
    <Row
      startContent={getResourceIcon(resource)}
      title={
        <span title={name} className={isResourceAvailable ? undefined : 'qv-plan-gone'}>
          {name}
        </span>
      }
      note={isResourceAvailable ? role : `${role} · unavailable`}
    >
      <span className="qv-plan-link-actions">
        <OpenPlanResourceButton resource={resource} name={name} />
        {!isOrigin && actions && (
          <Menu
            label={`Options for ${name}`}
            items={[
              resource.resource_type !== 'thread' && {
                label: 'Edit label',
                icon: 'edit',
                onSelect: () => actions.edit(resource),
              },
              { label: 'Unlink', icon: 'close', onSelect: () => actions.unlink(resource) },
            ]}
          />
        )}
      </span>
    </Row>
  )
}

function OpenPlanResourceButton({ resource, name }: { resource: PlanResource; name: string }) {
  const actions = use(AttachmentsContext)
  const { resource_type, external_url, thread, file } = resource
  const address = resource_type === 'url' && parseWebsiteUrl(external_url)
  if (address)
    return (
      <NewTabLink href={address} aria-label={`Open ${name}`}>
        Open
      </NewTabLink>
    )
  const buttonProps = { tone: 'quiet', size: 'small', 'aria-label': `Open ${name}` } as const
  const threadId = thread && getThreadIdFromUrl(thread.open_url)
  if (threadId)
    return (
      <Button {...buttonProps} onClick={() => actions?.openConversation(threadId)}>
        Open
      </Button>
    )
  if (thread?.open_url)
    return (
      <ButtonLink {...buttonProps} href={thread.open_url}>
        Open
      </ButtonLink>
    )
  if (!file?.available || file.id === null) return null
  const { id } = file
  return (
    <Button
      {...buttonProps}
      aria-label={`Preview ${name}`}
      onClick={() => actions?.preview({ ...file, id, name: file.name || name })}
    >
      Preview
    </Button>
  )
}

/** Reads the id of a conversation from its URL, such as "/v2/chat?thread=12". */
function getThreadIdFromUrl(address: string): number | null {
  const id = Number(new URLSearchParams(address.split('?')[1]).get('thread'))
  return Number.isInteger(id) && id > 0 ? id : null
}

function getResourceIcon({ resource_type, file }: PlanResource): IconName {
  if (resource_type === 'thread') return 'chat'
  if (resource_type === 'url') return 'link'
  return file?.mime.startsWith('image/') ? 'image' : 'file'
}
