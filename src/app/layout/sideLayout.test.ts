import { expect, test } from 'vitest'
import { getSidePanelLayout } from './sideLayout.ts'

const facts = {
  view: 'chat',
  hasThread: true,
  hasProject: false,
  sidePanel: 'workbench',
  isNarrowWindow: false,
  columnWidth: 1000,
  width: 700,
} satisfies Parameters<typeof getSidePanelLayout>[0]

test.each<
  [string, Partial<Parameters<typeof getSidePanelLayout>[0]>, ReturnType<typeof getSidePanelLayout>]
>([
  [
    'the workbench leaves room for the conversation',
    {},
    { open: 'workbench', width: 640, offset: 640, isNarrow: false, isChatHidden: false },
  ],
  [
    'the workbench covers the conversation in a narrow column',
    { columnWidth: 600 },
    { open: 'workbench', width: 320, offset: 0, isNarrow: true, isChatHidden: true },
  ],
  [
    'the project panel leaves room for the conversation if both fit',
    { hasProject: true, sidePanel: 'project_context', columnWidth: 700 },
    { open: 'project_context', width: 340, offset: 340, isNarrow: false, isChatHidden: false },
  ],
  [
    'the project panel covers the conversation if there isn’t room for both',
    { hasProject: true, sidePanel: 'project_context', columnWidth: 600 },
    { open: 'project_context', width: 320, offset: 0, isNarrow: true, isChatHidden: false },
  ],
  [
    'the project panel covers the conversation in a narrow window',
    { hasProject: true, sidePanel: 'project_context', isNarrowWindow: true },
    { open: 'project_context', width: 640, offset: 0, isNarrow: true, isChatHidden: false },
  ],
  [
    'the workbench of a project hides the conversation in a narrow window',
    { hasProject: true, isNarrowWindow: true },
    { open: 'project_context', width: 640, offset: 0, isNarrow: true, isChatHidden: true },
  ],
  [
    'no side panel is open on the page of a folder',
    { view: 'folder' },
    { open: null, width: 640, offset: 0, isNarrow: false, isChatHidden: false },
  ],
  [
    'the project panel doesn’t open in a conversation without a project',
    { sidePanel: 'project_context' },
    { open: null, width: 640, offset: 0, isNarrow: false, isChatHidden: false },
  ],
  [
    'deep research can open before there is a conversation',
    { sidePanel: 'deep_research', hasThread: false },
    { open: 'deep_research', width: 640, offset: 640, isNarrow: false, isChatHidden: false },
  ],
])('side panel layout: %s', (_rule, changes, layout) => {
  expect(getSidePanelLayout({ ...facts, ...changes })).toEqual(layout)
})
