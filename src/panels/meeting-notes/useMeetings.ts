import { useEffect, useEffectEvent } from 'react'
import { useIncrementallyRenderedList, useLoad, useLoadRecord } from '../../kit/data/index.ts'
import type { MeetingId } from './meetings.ts'
import { loadMeeting, loadMeetingAccessAndLimits, loadMeetings } from './requests.ts'

interface MeetingsOptions {
  /** Id of the opened meeting, or null if none is open. */
  meetingId: MeetingId | null
  isListVisible: boolean
  search: string
}

/** Loads the list of meetings and the opened meeting, if the user has access to them. */
export function useMeetings({ meetingId, isListVisible, search }: MeetingsOptions) {
  const access = useLoad(['meeting access'], loadMeetingAccessAndLimits, {
    reloadOnPageReturn: true,
  })
  const isAllowed = access.data?.allowed === true
  const list = useLoad(['meetings', search], (signal) => loadMeetings(search, signal), {
    enabled: isAllowed && isListVisible,
    keepPreviousData: true,
    reloadOn: ['meeting_notes'],
  })
  // Call this here and not in the list, which isn't displayed while a meeting is open. When the
  // user returns, the list then has the same number of rows and the same scroll position.
  const renderedMeetings = useIncrementallyRenderedList(list.data ?? [], search)
  const meetingLoad = useLoadRecord(
    ['meeting', meetingId],
    (signal) => loadMeeting(meetingId ?? 0, signal),
    { enabled: isAllowed && meetingId !== null, reloadOn: ['meeting_notes'] },
  )

  const openedMeeting = meetingLoad.data?.meeting
  // Apply changes of the opened meeting to the list. This is an effect event, because changes of the
  // list itself must not run it.
  const updateListEntry = useEffectEvent(() => {
    if (openedMeeting)
      list.setData((all) =>
        all.map((meeting) => (meeting.id === openedMeeting.id ? openedMeeting : meeting)),
      )
  })
  useEffect(() => updateListEntry(), [openedMeeting])

  return {
    access,
    isAllowed,
    list,
    renderedMeetings,
    removeFromList: (id: MeetingId) =>
      list.setData((all) => all.filter((meeting) => meeting.id !== id)),
    /** Loads the opened meeting. */
    meetingLoad,
    /** The opened meeting, once it has loaded. */
    openedMeeting,
  }
}
