import { createListUpdater } from '../createListUpdater.ts'
import type { CreativeWorkspaceItem } from './records.ts'

const { subscribe, show, hide } = createListUpdater<CreativeWorkspaceItem>()

export const subscribeToItems = subscribe

export const updateItemLists = ({ data: _, ...item }: CreativeWorkspaceItem<unknown>): void =>
  show(item)

export const removeFromItemLists = hide
