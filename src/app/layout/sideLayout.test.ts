import { expect, test } from 'vitest'
import { getSideLayout } from './sideLayout.ts'

const facts = {
  view: 'chat',
  hasThread: true,
  hasProject: false,
  sidePanel: 'workbench',
  isNarrowWindow: false,
  columnWidth: 1000,
  width: 700,
} satisfies Parameters<typeof getSideLayout>[0]

test.each<[string, Partial<Parameters<typeof getSideLayout>[0]>, ReturnType<typeof getSideLayout>]>(
  [
    [
      'the workbench leaves room for the conversation',
      {},
      { open: 'workbench', width: 640, offset: 640, isNarrow: false, isChatHidden: false },
    ],
    [
      'in a narrow column it has all of it',
      { columnWidth: 600 },
      { open: 'workbench', width: 320, offset: 0, isNarrow: true, isChatHidden: true },
    ],
    [
      'so does a project’s panel, also beside a tool that is open',
      { hasProject: true, sidePanel: 'project_context', columnWidth: 700 },
      { open: 'project_context', width: 340, offset: 340, isNarrow: false, isChatHidden: false },
    ],
    [
      'and covers the conversation where both don’t fit',
      { hasProject: true, sidePanel: 'project_context', columnWidth: 600 },
      { open: 'project_context', width: 320, offset: 0, isNarrow: true, isChatHidden: false },
    ],
    [
      'or the window is narrow',
      { hasProject: true, sidePanel: 'project_context', isNarrowWindow: true },
      { open: 'project_context', width: 640, offset: 0, isNarrow: true, isChatHidden: false },
    ],
    [
      'the conversation slides out for the workbench in it',
      { hasProject: true, isNarrowWindow: true },
      { open: 'project_context', width: 640, offset: 0, isNarrow: true, isChatHidden: true },
    ],
    [
      'a page in the conversation’s place has none of them',
      { view: 'folder' },
      { open: null, width: 640, offset: 0, isNarrow: false, isChatHidden: false },
    ],
    [
      'nor has a conversation without a project its panel',
      { sidePanel: 'project_context' },
      { open: null, width: 640, offset: 0, isNarrow: false, isChatHidden: false },
    ],
    [
      'research can be followed before there is a conversation',
      { sidePanel: 'deep_research', hasThread: false },
      { open: 'deep_research', width: 640, offset: 640, isNarrow: false, isChatHidden: false },
    ],
  ],
)('side panel layout: %s', (_rule, changes, layout) => {
  expect(getSideLayout({ ...facts, ...changes })).toEqual(layout)
})
