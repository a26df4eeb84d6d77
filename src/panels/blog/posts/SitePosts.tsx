import { useRef, useState } from 'react'
import { emitResourceChanged, usePanelAdapter } from '../../../kit/context/index.ts'
import {
  useActionRunner,
  usePagedList,
  usePoll,
  useStableCallback,
  useFailureAlertAfterLeaving,
} from '../../../kit/data/index.ts'
import {
  Button,
  confirmAction,
  EmptyState,
  HintText,
  List,
  ListStatusMessages,
  Pagination,
  ActionError,
  SearchField,
  SelectField,
  Toolbar,
  useToast,
  useNewRecordToast,
} from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { POST_STATUSES, getPostTitle, type BlogPost } from '../records.ts'
import { PostRow } from './PostRow.tsx'
import { runPostAction, type PostAction } from './postActions.ts'
import { loadBlogPosts, type PostsQuery } from './posts.ts'
import '../blog.css'

export interface SitePostsProps {
  siteId: number | string
  onAddPost: () => void
  onPreview: (postId: number | string) => void
}

const ALL_POSTS: PostsQuery = { search: '', status: '' }
const STATUSES = [{ value: '', label: 'All statuses' }, ...POST_STATUSES]

/** Lists the blog posts of one site, with buttons to generate, publish and delete them. */
export default function SitePosts({ siteId, onAddPost, onPreview }: SitePostsProps) {
  const [query, setQuery] = useState(ALL_POSTS)
  const list = usePagedList(
    ['blog posts', siteId, query],
    (page, signal) => loadBlogPosts(siteId, page, query, signal),
    { keepPreviousData: true, reloadOn: ['websites'] },
  )
  const action = useActionRunner()
  const toast = useToast()
  const alertIfLeft = useFailureAlertAfterLeaving()
  const top = useRef<HTMLDivElement>(null)
  const [currentAction, setCurrentAction] = useState<{ post: BlogPost; label: PostAction } | null>(
    null,
  )
  // Handles the "Open" button of the toast about a new post. The post may be on another page or
  // hidden by the filter, so search for its topic.
  useNewRecordToast('blog_posts', (_, topic) => setQuery({ ...ALL_POSTS, search: topic }))
  const { search, status } = query
  const pagination = list.data?.lastResponse.pagination
  usePanelAdapter({
    view: 'posts',
    selected: { site_id: siteId },
    filters: { search, status, page: list.page },
    loading: list.loading,
    dirty: action.busy,
  })
  // Reload the list every 15 seconds while the service is generating a post, which takes minutes.
  usePoll(() => list.refreshInBackground(), {
    everyMs: 15_000,
    enabled: !action.busy && list.items.some((post) => post.status === 'generating'),
  })

  const handleAction = useStableCallback((post: BlogPost, label: PostAction) => {
    if (action.busy) return
    const question = `Delete this scheduled post?\n\n${getPostTitle(post)}`
    if (label === 'Delete' && !confirmAction(question)) return
    setCurrentAction({ post, label })
    void action
      .run(`post ${post.id}`, async () => {
        try {
          await runPostAction(post, label)
          // The post's new status may not match the filter, so the post may disappear from the
          // list. Confirm the success in a toast.
          if (label === 'Publish') toast(`“${getPostTitle(post)}” was published.`)
        } catch (failure) {
          alertIfLeft(`“${getPostTitle(post)}”: ${getErrorMessage(failure)}`)
          throw failure
        } finally {
          await list.reload()
        }
      })
      .then(() => emitResourceChanged(['websites']))
  })

  const failure = currentAction && action.getError(`post ${currentAction.post.id}`)
  // Errors are displayed next to their post. If the post is no longer in the list, because the
  // failed action has changed its status and it doesn't match the filter anymore, display the error
  // above the list.
  const isListed = list.items.some(({ id }) => id === currentAction?.post.id)

  const summary = pagination
    ? `Page ${pagination.page} of ${pagination.total_pages} • ${formatCountWithNoun(pagination.total, 'post')}`
    : undefined
  return (
    <>
      <Toolbar ref={top}>
        <SearchField
          label="Search posts"
          assistantFieldName="postSearch"
          value={search}
          onChange={(next) => setQuery({ ...query, search: next })}
        />
        <SelectField
          label="Status"
          hideLabel
          assistantFieldName="statusFilter"
          options={STATUSES}
          value={status}
          onChange={(next) => setQuery({ ...query, status: next })}
        />
        {summary && <HintText as="span">{summary}</HintText>}
      </Toolbar>
      {failure && !isListed && (
        <ActionError
          onDismiss={action.clearError}
        >{`“${getPostTitle(currentAction.post)}”: ${failure}`}</ActionError>
      )}
      <ListStatusMessages
        loadState={list}
        count={list.items.length}
        onClear={Boolean(search.trim() || status) && (() => setQuery(ALL_POSTS))}
        empty={
          <EmptyState
            icon="file"
            title="No scheduled posts"
            text="Schedule your first post for this site."
            action={
              <Button tone="primary" icon="add" onClick={onAddPost}>
                Add Post
              </Button>
            }
          />
        }
      >
        <List aria-label="Scheduled posts" aria-busy={list.isPreviousData || list.loadingMore}>
          {list.items.map((post) => (
            <PostRow
              key={post.id}
              post={post}
              disabled={action.busy}
              runningAction={
                action.busy && currentAction?.post.id === post.id ? currentAction.label : null
              }
              error={action.getError(`post ${post.id}`)}
              onPreview={onPreview}
              onAction={handleAction}
            />
          ))}
        </List>
        {pagination && (
          <Pagination
            label="Scheduled posts"
            page={pagination.page}
            pages={pagination.total_pages}
            summary={summary}
            buttonTexts={['Previous', 'Next']}
            disabled={list.loadingMore || list.isPreviousData}
            onChange={(page) => {
              list.goTo(page)
              // Scroll to the top of the list after changing the page.
              top.current?.scrollIntoView({ block: 'center' })
            }}
          />
        )}
      </ListStatusMessages>
    </>
  )
}
