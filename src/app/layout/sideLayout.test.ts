import { expect, test } from 'vitest'
import { sideLayout } from './sideLayout.ts'

const facts = {
  view: 'chat',
  hasThread: true,
  hasProject: false,
  sidePanel: 'workbench',
  exists: () => true,
  isNarrowWindow: false,
  columnWidth: 1000,
  width: 700,
} satisfies Parameters<typeof sideLayout>[0]

test.each<[string, Partial<Parameters<typeof sideLayout>[0]>, ReturnType<typeof sideLayout>]>([
  [
    'the workbench leaves room for the conversation',
    {},
    { open: 'workbench', width: 640, offset: 640, isNarrow: false, isChatAway: false },
  ],
  [
    'in a narrow column it has all of it',
    { columnWidth: 600 },
    { open: 'workbench', width: 320, offset: 0, isNarrow: true, isChatAway: true },
  ],
  [
    'a project’s panel keeps its width beside a narrow column',
    { hasProject: true, sidePanel: 'project_context', columnWidth: 600 },
    { open: 'projectContext', width: 700, offset: 700, isNarrow: false, isChatAway: false },
  ],
  [
    'and covers the conversation in a narrow window',
    { hasProject: true, sidePanel: 'project_context', isNarrowWindow: true },
    { open: 'projectContext', width: 700, offset: 0, isNarrow: true, isChatAway: false },
  ],
  [
    'which slides out for the workbench in it',
    { hasProject: true, isNarrowWindow: true },
    { open: 'projectContext', width: 700, offset: 0, isNarrow: true, isChatAway: true },
  ],
  [
    'a page in the conversation’s place has none of them',
    { view: 'folder' },
    { open: null, width: 700, offset: 0, isNarrow: false, isChatAway: false },
  ],
  [
    'what isn’t built makes no room for itself',
    { exists: () => false },
    { open: null, width: 700, offset: 0, isNarrow: false, isChatAway: false },
  ],
])('%s', (_rule, changes, layout) => {
  expect(sideLayout({ ...facts, ...changes })).toEqual(layout)
})
