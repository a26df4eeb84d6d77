/*
 * Searches the older posts of a connected WordPress site and shows either a page of results or one
 * opened article to copy from. The form edits a query of its own, and submitting hands that query
 * to the paged list, which doesn't load before the first submission. Opening a row repeats the
 * list's page and query with the post's ID, and the returned article takes the place of the list
 * until the user goes back or searches again. One shared loading flag keeps searching, paging and
 * opening from overlapping.
 */
import { useState, type FormEvent } from 'react'
import { useAction, usePagedList } from '../../../kit/data/index.ts'
import {
  Button,
  Hint,
  List,
  ListStates,
  Notice,
  OutsideLink,
  Pager,
  Refusal,
  Row,
  SelectField,
  TextAreaField,
  TextField,
  TextPicture,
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
export function OlderPosts({ siteId }: { siteId: number | string }) {
  // The query as it stands in the form. Its initial value is already valid, so submitting the
  // untouched form lists published posts without a search text.
  const [typed, setTyped] = useState<OlderPostsQuery>({ search: '', status: 'publish' })
  /** The submitted search. Typing the next one doesn't change the list. */
  const [asked, setAsked] = useState<OlderPostsQuery | null>(null)
  // The opened article, or null while the list is shown. The list's hook belongs to this component
  // and not to the hidden markup, so going back doesn't start the search over.
  const [post, setPost] = useState<OlderPost | null>(null)
  const action = useAction()
  // Before the first submission there is no submitted query, and the typed one merely satisfies
  // the loader's type, because the list is switched off then. Afterwards this is the submitted
  // query, which the list and the opened article must share.
  const query = asked ?? typed
  // The key holds the submitted query and not the typed one. With the typed query in it, each
  // keystroke would ask for a different list.
  const list = usePagedList(
    ['older-posts', siteId, asked],
    (page, signal) => loadOlderPosts(siteId, page, query, signal),
    { when: asked !== null, keepOld: true },
  )
  // Both branches lead to a request: a changed query becomes part of the list's key, while an
  // identical one is reloaded explicitly. Submitting "jazz" with status "draft" twice therefore
  // fetches the posts twice.
  const search = (event: FormEvent) => {
    event.preventDefault()
    // Enter in the search field submits the form as well, so the check doesn't rely on the button
    // alone. The flag is declared further down, which works because this function runs after the
    // render has finished.
    if (isLoading) return
    // The form stays visible above an opened article. Without this reset, the article would go on
    // covering the results of the new search.
    setPost(null)
    if (asked && asked.search === typed.search && asked.status === typed.status) void list.reload()
    else setAsked(typed)
  }
  // The article is stored after its request has succeeded. If the request fails, the list stays in
  // place and the error appears above it.
  const open = (postId: number) =>
    action.run('open', async () => {
      const found = await loadOlderPost(siteId, postId, list.page, query)
      setPost(found.post)
    })
  // Paging is disabled during this time too, so the page number that is sent when opening a post
  // belongs to the rows on the screen.
  const isLoading = list.refreshing || list.loadingMore || action.busy
  // The most recent answer supplies the totals. It is undefined until one has arrived, and the
  // line with the count and the pager are left out until then.
  const answer = list.data?.last
  return (
    <>
      <Hint>
        Read older posts from this connected website and copy text or an image link for reference.
        Browsing does not import, rewrite, publish or change the original articles.
      </Hint>
      <form className="qv-older-posts-search" onSubmit={search}>
        <TextField
          label="Search articles"
          maxLength={200}
          value={typed.search}
          onChange={(text) => setTyped({ ...typed, search: text })}
        />
        <SelectField
          label="Post status"
          options={OLDER_STATUSES}
          value={typed.status}
          onChange={(status) => setTyped({ ...typed, status })}
        />
        <Button type="submit" busy={isLoading}>
          {isLoading ? 'Loading posts…' : 'Load WordPress posts'}
        </Button>
      </form>
      <Refusal>{action.error}</Refusal>
      {post ? (
        <Article post={post} onBack={() => setPost(null)} />
      ) : (
        asked && (
          <ListStates
            load={list}
            count={list.items.length}
            empty={{ icon: 'file', title: 'No posts match this search.' }}
          >
            {answer && (
              <Hint>
                {answer.total} posts · Page {list.page} of {answer.total_pages}
              </Hint>
            )}
            <List aria-label="Older WordPress posts" aria-busy={list.outdated || list.loadingMore}>
              {list.items.map(({ id, title, date, status, excerpt }) => (
                <Row
                  key={id}
                  title={title}
                  note={`${date.slice(0, 10)} · ${status}`}
                  actions={
                    <Button size="small" disabled={isLoading} onClick={() => void open(id)}>
                      Preview & copy
                    </Button>
                  }
                >
                  {excerpt && <Hint>{excerpt}</Hint>}
                </Row>
              ))}
            </List>
            {answer && (
              <Pager
                label="Older WordPress posts"
                page={list.page}
                pages={answer.total_pages}
                words={['Previous', 'Next']}
                disabled={isLoading}
                onChange={list.goTo}
              />
            )}
          </ListStates>
        )
      )}
    </>
  )
}

const COPIED = 'Copied. Paste it into your new article or writing brief.'
const NOT_COPIED = 'Clipboard access is unavailable. Select and copy the text below.'

/**
 * Shows one article with its copy buttons. The message about copying is local state, so it is gone
 * when the user returns to the list and opens another article.
 */
function Article({ post, onBack }: { post: OlderPost; onBack: () => void }) {
  const [message, setMessage] = useState('')
  const copy = async (text: string) => {
    // Turns a rejected copy into false. The buttons discard the promise, so a rejection that got
    // past this point would go unhandled and the user would see no message. The text field below
    // remains as the way to copy by hand.
    const isCopied = await copyText(text).then(
      () => true,
      () => false,
    )
    setMessage(isCopied ? COPIED : NOT_COPIED)
  }
  return (
    <article className="qv-older-post">
      {/* Not in the panel's header, because the articles are only one section of the screen. */}
      <Button tone="quiet" size="small" icon="back" onClick={onBack}>
        Back to article list
      </Button>
      <h3 className="qv-record-name">{post.title}</h3>
      <Hint>
        {post.date.replace('T', ' ')} · {post.status}
      </Hint>
      {post.image_url && (
        <TextPicture src={post.image_url} alt={`Featured image for ${post.title}`} />
      )}
      {post.image_note && <Hint>{post.image_note}</Hint>}
      <Toolbar>
        <Button size="small" onClick={() => void copy(`${post.title}\n\n${post.content}`)}>
          Copy article text
        </Button>
        {post.image_url && (
          <Button size="small" onClick={() => void copy(post.image_url)}>
            Copy image link
          </Button>
        )}
        {post.url && <OutsideLink href={post.url}>View original post</OutsideLink>}
      </Toolbar>
      {message && <Notice>{message}</Notice>}
      {post.truncated && (
        <Hint>
          This very long article is shortened here. Open the original for the full content.
        </Hint>
      )}
      <TextAreaField
        label="Article text"
        rows={14}
        readOnly
        value={post.content}
        onChange={ignore}
      />
    </article>
  )
}

/**
 * The article's text field is read-only but still gets a change handler, which has nothing to do.
 */
const ignore = () => {}
