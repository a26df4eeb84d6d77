/*
 * Tells subscribed item lists about saved and removed items through one synchronizer shared by the
 * module.
 */
import { createListSynchronizer } from '../createListSynchronizer.ts'
import type { CreativeWorkspaceItem } from './records.ts'

const { subscribe, show, hide } = createListSynchronizer<CreativeWorkspaceItem>()

export const subscribeToItems = subscribe

/**
 * Drops `data` first, so `show` gets the item without its content.
 */
export const showItemInLists = ({ data: _, ...item }: CreativeWorkspaceItem<unknown>): void =>
  show(item)

export const removeFromItemLists = hide
