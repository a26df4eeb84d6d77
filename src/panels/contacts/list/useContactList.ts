import { useState } from 'react'
import { useLoad, usePagedList } from '../../../kit/data/index.ts'
import { loadContacts, loadStaff, type ContactFilters } from '../contacts.ts'

/**
 * Loads what the selected tab shows: a paged list of contacts or, in the "Staff" tab, all matching
 * team members.
 */
export function useContactList(filters: ContactFilters) {
  const { scope, search } = filters
  const isStaffListOpen = scope === 'staff'
  const contacts = usePagedList(
    ['contacts', filters],
    (page, signal) => loadContacts(filters, page, signal),
    { enabled: !isStaffListOpen, keepPreviousData: true, reloadOn: ['contacts'] },
  )
  const staff = useLoad(['staff', search], (signal) => loadStaff(search, signal), {
    enabled: isStaffListOpen,
    keepPreviousData: true,
    reloadOn: ['contacts'],
  })
  const displayedList = isStaffListOpen ? staff : contacts

  /** The last tab whose entries have loaded. Differs from `scope` while a new tab is loading. */
  const [loadedScope, setLoadedScope] = useState(scope)
  const isLoadingTab = loadedScope !== scope
  const hasTabLoaded = displayedList.data !== undefined && !displayedList.isPreviousData
  // Set this during the render, so that the new list appears immediately.
  if (isLoadingTab && hasTabLoaded) setLoadedScope(scope)

  const loadedCount = isStaffListOpen ? staff.data?.length : contacts.items.length
  return {
    contacts,
    staff,
    /** Either `contacts` or `staff`. */
    displayedList,
    /**
     * Number of entries to display. Undefined while another tab is loading, which hides the
     * contacts of the previous one: they would still be clickable, and move when the response
     * arrives. During a search, they stay visible.
     */
    displayedCount: isLoadingTab ? undefined : loadedCount,
    totalCount: isStaffListOpen ? staff.data?.length : contacts.data?.lastResponse.total,
  }
}
