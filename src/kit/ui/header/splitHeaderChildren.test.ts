/*
 * Checks how the children of a header are split into `identity` and `actions` for phones. Each row
 * of the table has a name, the children and the expected markup of both halves. Static markup
 * leaves out React keys, so the last test looks at those separately.
 */
import { createElement as element, isValidElement, type ReactNode } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { HeaderNote } from './HeaderNote.tsx'
import { splitHeaderChildren } from './splitHeaderChildren.ts'

const title = element('h2', null, 'Quotes')
const note = element(HeaderNote, null, 'Three are waiting')
const noteForPhones = element(HeaderNote, { isShownOnPhone: true }, 'Three are waiting')
const add = element('button', null, 'Add')
/**
 * Without a `displayName`, only its props decide: it is an action with `onPick`, and part of the
 * identity without.
 */
const Chart = (_props: { onPick?: () => void }) => element('svg')
/**
 * It gets no handler, so the display name alone makes it an action.
 */
const Named = Object.assign(() => element('i'), { displayName: 'PlannerMenu' })

test.each<[string, ReactNode, string, string]>([
  [
    'actions are moved out of their container, the title stays in it, and the note is removed',
    element('div', { id: 'a' }, title, note, add),
    '<div id="a"><h2>Quotes</h2></div>',
    '<button>Add</button>',
  ],
  [
    'a note with `isShownOnPhone` counts as an action',
    [title, noteForPhones],
    '<h2>Quotes</h2>',
    '<p>Three are waiting</p>',
  ],
  [
    'a group of controls stays together',
    element('span', { className: 'x qv-header-actions' }, title),
    '',
    '<span class="x qv-header-actions"><h2>Quotes</h2></span>',
  ],
  [
    'a component with a handler as a prop counts as an action',
    element(Chart, { onPick() {} }),
    '',
    '<svg></svg>',
  ],
  ['a component with a known display name counts as an action', element(Named), '', '<i></i>'],
  ['any other component stays next to the title', element(Chart), '<svg></svg>', ''],
  ['blank text is dropped', [' ', 'Quotes ', false, null, 3], 'Quotes 3', ''],
])('in the phone header, %s', (_, children, identity, actions) => {
  const split = splitHeaderChildren(children)
  expect(renderToStaticMarkup(split.identity)).toBe(identity)
  expect(renderToStaticMarkup(split.actions)).toBe(actions)
})

test('in the phone header, actions from different containers get different React keys', () => {
  const { actions } = splitHeaderChildren([element('div', null, add), element('div', null, add)])
  // Both buttons are first in their container, so the container's position tells them apart:
  // `header/0/0` and `header/1/0`.
  const keys = actions.map((action) => isValidElement(action) && action.key)
  expect(new Set(keys).size).toBe(2)
})
