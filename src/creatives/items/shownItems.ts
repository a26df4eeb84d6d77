/*
 * Passes shown and hidden items to subscribers through one shared list, dropping `data` from each
 * shown item.
 */
import { createShownList } from '../createShownList.ts'
import type { CreativeWorkspaceItem } from './records.ts'

const { subscribe, show, hide } = createShownList<CreativeWorkspaceItem>()

export const subscribeToItems = subscribe

export const showItem = ({ data: _, ...item }: CreativeWorkspaceItem<unknown>): void => show(item)

export const hideItem = hide
