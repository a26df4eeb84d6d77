/** How near to the end still counts as being there. */
const NEAR = 8

/** Leads to the end of the list and stays there while it grows, until the user scrolls up. */
export function followNewest(list: HTMLElement): () => void {
  let isFollowing = true
  let lastTop = 0
  const follow = () => {
    if (isFollowing) list.scrollTop = list.scrollHeight
  }
  const watch = () => {
    const isAtEnd = list.scrollHeight - list.clientHeight - list.scrollTop <= NEAR
    if (isAtEnd) isFollowing = true
    else if (list.scrollTop < lastTop) isFollowing = false
    lastTop = list.scrollTop
  }
  const observer = new ResizeObserver(follow)
  for (const element of [list, ...list.children]) observer.observe(element)
  list.addEventListener('scroll', watch, { passive: true })
  follow()
  return () => {
    observer.disconnect()
    list.removeEventListener('scroll', watch)
  }
}
