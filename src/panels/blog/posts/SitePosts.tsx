import { useRef, useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { usePagedList, usePoll } from '../../../kit/data/index.ts'
import {
  Button,
  EmptyState,
  HintText,
  List,
  ListOrStatus,
  Pagination,
  ActionError,
  SearchField,
  SelectField,
  Toolbar,
  useNewRecordToast,
} from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { POST_STATUSES, getPostTitle } from '../blog.ts'
import { PostRow } from './PostRow.tsx'
import { loadBlogPosts, type PostsQuery } from './posts.ts'
import { usePostActions } from './usePostActions.ts'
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
  const postActions = usePostActions(list)
  const top = useRef<HTMLDivElement>(null)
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
    dirty: postActions.isBusy,
  })
  // Reload the list every 15 seconds while the service is generating a post, which takes minutes.
  usePoll(() => list.refreshInBackground(), {
    everyMs: 15_000,
    enabled: !postActions.isBusy && list.items.some((post) => post.status === 'generating'),
  })

  // Errors are displayed next to their post. If the failed action has changed the post's status, the
  // post may no longer match the filter. Its error is then displayed above the list.
  const { latestPost } = postActions
  const unlistedPost = list.items.some(({ id }) => id === latestPost?.id) ? null : latestPost
  const unlistedPostError = unlistedPost && postActions.getError(unlistedPost)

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
      {unlistedPostError && (
        <ActionError
          onDismiss={postActions.clearError}
        >{`“${getPostTitle(unlistedPost)}”: ${unlistedPostError}`}</ActionError>
      )}
      <ListOrStatus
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
              disabled={postActions.isBusy}
              runningAction={postActions.getRunningAction(post)}
              error={postActions.getError(post)}
              onPreview={onPreview}
              onAction={postActions.start}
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
      </ListOrStatus>
    </>
  )
}
