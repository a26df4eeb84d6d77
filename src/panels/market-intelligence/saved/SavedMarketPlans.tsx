/*
 * Lists the saved plans with their type, company and date, and offers their conversation, a
 * download and deletion. Plans are loaded once for the view and reload through the button or when
 * the user returns to the page. Deleting goes through the action runner, then removes the plan
 * from the loaded data without another request. Opening a conversation is left to the caller
 * through `onOpenThread`.
 */
import { titleCaseKey } from '../../../lib/text.ts'
import { formatDate } from '../../../lib/time.ts'
import { useActionRunner, useLoad } from '../../../kit/data/index.ts'
import {
  Badge,
  Button,
  ButtonLink,
  confirmAction,
  IconButton,
  List,
  ListOrStatus,
  Row,
  ServiceDownload,
  ToolWelcome,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { SAVED_PLANS_WELCOME } from '../intro.ts'
import { idempotentRequest } from '../client.ts'
import { loadPlans } from './saved.ts'

/**
 * Only affects the badge colour: a plan of another type is still listed, with a neutral badge and
 * its own type as label. Without a type, the label is made from 'plan'.
 */
const KNOWN_TYPES = ['business_plan', 'marketing_plan', 'competitive_analysis']

/** Lists the business and marketing plans that the assistant has written in conversations. */
export function SavedMarketPlans({ onOpenThread }: { onOpenThread: (id: number) => void }) {
  const load = useLoad(['market plans'], loadPlans, { reloadOnPageReturn: true })
  const action = useActionRunner()
  // Does nothing if the user declines. The id becomes part of the action's key, so only the delete
  // button of this plan appears busy.
  const confirmAndDeletePlan = (id: number | string, title: string) => {
    if (!confirmAction('Delete this plan?')) return
    void action.run(`delete ${id}`, title, async () => {
      // If this fails, the next line doesn't run and the plan stays in the list.
      await idempotentRequest.remove(path`/api/mi/plans/${id}`)
      // Compares ids strictly, so `id` must be passed exactly as it was loaded: '5' wouldn't
      // remove a plan with the id 5.
      load.setData((plans) => plans.filter((plan) => plan.id !== id))
    })
  }
  return (
    <>
      <div className="qv-market-results-head">
        <p>
          <b>Business & Marketing Plans</b>
        </p>
        <Button
          tone="quiet"
          size="small"
          icon="refresh"
          busy={load.refreshing}
          onClick={() => void load.reload()}
        >
          Refresh
        </Button>
      </div>
      <ListOrStatus
        loadState={load}
        actionRunner={action}
        count={load.data?.length}
        empty={<ToolWelcome content={SAVED_PLANS_WELCOME} />}
      >
        <List aria-label="Business & Marketing Plans">
          {load.data?.map(({ id, title, plan_type, company_name, thread_id, created_at }) => (
            <Row
              key={id}
              title={title}
              note={
                <span className="qv-market-saved-note">
                  <Badge tone={KNOWN_TYPES.includes(plan_type) ? 'accent' : 'neutral'}>
                    {titleCaseKey(plan_type || 'plan')}
                  </Badge>
                  {company_name || 'General Research'} · {formatDate(created_at)}
                </span>
              }
            >
              <span className="qv-market-row-buttons">
                {thread_id && (
                  <ButtonLink
                    tone="quiet"
                    size="small"
                    icon="chat"
                    href={`/v2/chat?thread=${thread_id}`}
                    onClick={(event) => {
                      // With a modifier key, let the browser open a new tab or window.
                      if (event.ctrlKey || event.metaKey || event.shiftKey) return
                      // An ordinary click would follow the link and load the chat page. Cancelling
                      // that lets the caller open the thread within the running app, while the
                      // `href` still serves clicks with a modifier key.
                      event.preventDefault()
                      onOpenThread(thread_id)
                    }}
                  >
                    Thread
                  </ButtonLink>
                )}
                <ServiceDownload size="small" href={path`/api/mi/plans/${id}/download`}>
                  View
                </ServiceDownload>
                <IconButton
                  icon="delete"
                  label={`Delete plan ${title}`}
                  title="Delete"
                  busy={action.isBusy(`delete ${id}`)}
                  onClick={() => confirmAndDeletePlan(id, title)}
                />
              </span>
            </Row>
          ))}
        </List>
      </ListOrStatus>
    </>
  )
}
