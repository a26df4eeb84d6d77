/*
 * Lets the user search a website's older posts, page through the results and open one to copy
 * from. Typed input becomes a submitted query, the query and page load the list, and a click on a
 * row loads the full post, which then replaces the list until the user goes back. The list's state
 * lives in the outer component, so it outlasts the opened article.
 */
import { useState, type FormEvent } from 'react'
import { useActionRunner, usePagedList } from '../../../kit/data/index.ts'
import {
  Button,
  HintText,
  List,
  ListOrStatus,
  Notice,
  NewTabLink,
  Pagination,
  ActionError,
  Row,
  SelectField,
  TextAreaField,
  TextField,
  UntrustedImage,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { copyText } from '../../../lib/clipboard.ts'
import {
  loadOlderPost,
  loadOlderPosts,
  OLDER_STATUSES,
  type OlderPost,
  type OlderPostsQuery,
} from './olderPosts.ts'

/** Older articles of a website, to copy text and images from. */
export function OlderBlogPostsBrowser({ siteId }: { siteId: number | string }) {
  // Holds what the form shows. Typing changes only this, so no request is made until the form is
  // submitted.
  const [input, setInput] = useState<OlderPostsQuery>({ search: '', status: 'publish' })
  /**
   * The last submitted search, whose results are displayed. Null until the user has submitted one.
   */
  const [submittedQuery, setSubmittedQuery] = useState<OlderPostsQuery | null>(null)
  // Null shows the results, a post shows the article in their place.
  const [post, setPost] = useState<OlderPost | null>(null)
  const action = useActionRunner()
  // The submitted query is part of the key, so a new search has its own list. `enabled` holds back
  // loading while the query is null, which the `!` in the loader relies on.
  const list = usePagedList(
    ['older-posts', siteId, submittedQuery],
    (page, signal) => loadOlderPosts(siteId, page, submittedQuery!, signal),
    { enabled: submittedQuery !== null, keepPreviousData: true },
  )
  // Covers the list and the opening of a post alike, so searching, paging and opening can't
  // overlap.
  const isLoading = list.refreshing || list.loadingMore || action.busy
  const handleSearch = (event: FormEvent) => {
    event.preventDefault()
    if (isLoading) return
    // Closes an opened article, which would otherwise hide the new results.
    setPost(null)
    // Submitting an unchanged search should fetch it again, but setting the same state wouldn't
    // cause that. Searching "jazz" twice with the same status therefore calls `reload`, while
    // changing "jazz" to "blues" sets a new query.
    if (
      submittedQuery &&
      submittedQuery.search === input.search &&
      submittedQuery.status === input.status
    )
      void list.reload()
    else setSubmittedQuery(input)
  }
  // `query` is the submitted search, not the form's input, which the user may have edited since.
  // Together with `list.page` it describes the list in which the post was found.
  const openOlderPost = (postId: number, query: OlderPostsQuery) =>
    action.run('open', async () => {
      const response = await loadOlderPost(siteId, postId, list.page, query)
      // Runs only after the post has loaded. If loading fails, the list stays and the error
      // appears above it.
      setPost(response.post)
    })
  // Undefined before the first response, so the totals and the pagination are left out until then.
  const lastResponse = list.data?.lastResponse
  return (
    <>
      <HintText>
        Read older posts from this connected website and copy text or an image link for reference.
        Browsing does not import, rewrite, publish or change the original articles.
      </HintText>
      <form className="qv-older-posts-search" onSubmit={handleSearch}>
        <TextField
          label="Search articles"
          maxLength={200}
          value={input.search}
          onChange={(text) => setInput({ ...input, search: text })}
        />
        <SelectField
          label="Post status"
          options={OLDER_STATUSES}
          value={input.status}
          onChange={(status) => setInput({ ...input, status })}
        />
        <Button type="submit" busy={isLoading}>
          {isLoading ? 'Loading posts…' : 'Load WordPress posts'}
        </Button>
      </form>
      <ActionError>{action.error}</ActionError>
      {post ? (
        <OlderArticle post={post} onBack={() => setPost(null)} />
      ) : (
        submittedQuery && (
          <ListOrStatus
            loadState={list}
            count={list.items.length}
            empty={{ icon: 'file', title: 'No posts match this search.' }}
          >
            {lastResponse && (
              <HintText>
                {lastResponse.total} posts · Page {list.page} of {lastResponse.total_pages}
              </HintText>
            )}
            <List
              aria-label="Older WordPress posts"
              aria-busy={list.isPreviousData || list.loadingMore}
            >
              {list.items.map(({ id, title, date, status, excerpt }) => (
                <Row
                  key={id}
                  title={title}
                  note={`${date.slice(0, 10)} · ${status}`}
                  actions={
                    <Button
                      size="small"
                      disabled={isLoading}
                      onClick={() => void openOlderPost(id, submittedQuery)}
                    >
                      Preview & copy
                    </Button>
                  }
                >
                  {excerpt && <HintText>{excerpt}</HintText>}
                </Row>
              ))}
            </List>
            {lastResponse && (
              <Pagination
                label="Older WordPress posts"
                page={list.page}
                pages={lastResponse.total_pages}
                buttonTexts={['Previous', 'Next']}
                disabled={isLoading}
                onChange={list.goTo}
              />
            )}
          </ListOrStatus>
        )
      )}
    </>
  )
}

const COPIED = 'Copied. Paste it into your new article or writing brief.'
/**
 * Refers to the read-only text area at the end of the article, which lets the user copy by hand.
 */
const NOT_COPIED = 'Clipboard access is unavailable. Select and copy the text below.'

function OlderArticle({ post, onBack }: { post: OlderPost; onBack: () => void }) {
  // Belongs to one opened article. Going back unmounts the component, so the next article starts
  // without a message.
  const [message, setMessage] = useState('')
  const copyToClipboard = async (text: string) => {
    // Turns success and failure into a boolean. The click handlers discard the promise with
    // `void`, so a rejection would otherwise go unhandled and the user would see no message.
    const isCopied = await copyText(text).then(
      () => true,
      () => false,
    )
    setMessage(isCopied ? COPIED : NOT_COPIED)
  }
  // The date keeps its time here, with "2024-03-05T09:30:00" shown as "2024-03-05 09:30:00", while
  // the list cuts it to its first ten characters. An empty `image_url` or `url` removes the
  // controls that depend on it.
  return (
    <article className="qv-older-post">
      {/* Show the back button here and not in the panel's header, because the articles are only one
          section of the screen. */}
      <Button tone="quiet" size="small" icon="back" onClick={onBack}>
        Back to article list
      </Button>
      <h3 className="qv-record-name">{post.title}</h3>
      <HintText>
        {post.date.replace('T', ' ')} · {post.status}
      </HintText>
      {post.image_url && (
        <UntrustedImage src={post.image_url} alt={`Featured image for ${post.title}`} />
      )}
      {post.image_note && <HintText>{post.image_note}</HintText>}
      <Toolbar>
        <Button
          size="small"
          onClick={() => void copyToClipboard(`${post.title}\n\n${post.content}`)}
        >
          Copy article text
        </Button>
        {post.image_url && (
          <Button size="small" onClick={() => void copyToClipboard(post.image_url)}>
            Copy image link
          </Button>
        )}
        {post.url && <NewTabLink href={post.url}>View original post</NewTabLink>}
      </Toolbar>
      {message && <Notice>{message}</Notice>}
      {post.truncated && (
        <HintText>
          This very long article is shortened here. Open the original for the full content.
        </HintText>
      )}
      <TextAreaField label="Article text" rows={14} readOnly value={post.content} onChange={noop} />
    </article>
  )
}

/**
 * The text area is read-only, so there is no edit to handle.
 */
const noop = () => {}
