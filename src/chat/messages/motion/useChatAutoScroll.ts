import { useLayoutEffect, useMemo, useRef } from 'react'
import { keepNewestMessageInView, type Follower } from './keepNewestMessageInView.ts'

export type AutoScroll = Omit<Follower, 'stop'>

/** Keeps the newest line of the conversation in view. Each conversation needs its own instance. */
export function useChatAutoScroll(scroller: HTMLElement): AutoScroll {
  const follower = useRef<Follower | null>(null)
  useLayoutEffect(() => {
    const newFollower = keepNewestMessageInView(scroller)
    follower.current = newFollower
    return () => {
      follower.current = null
      newFollower.stop()
    }
  }, [scroller])
  // This object stays the same, and can be used before the effect has run.
  return useMemo(
    () => ({
      isFollowing: () => follower.current?.isFollowing() ?? true,
      jumpToLatest: () => follower.current?.jumpToLatest(),
      heightChanged: () => follower.current?.heightChanged(),
      scrollWithoutUnfollowing(scroll) {
        if (follower.current) follower.current.scrollWithoutUnfollowing(scroll)
        else scroll()
      },
    }),
    [],
  )
}
