/*
 * Shows the welcome and the help text in the gallery, each in two forms, with sample content that
 * the gallery shares. The examples are functions, so their elements are created only when one is
 * called.
 */
import type { GalleryEntry } from '../../gallery/entries.ts'
import { HINT, WELCOME } from '../../gallery/intro.ts'
import { HelpPopover } from '../help/HelpPopover.tsx'
import { ToolHint } from './ToolHint.tsx'
import { ToolWelcome } from './ToolWelcome.tsx'

/**
 * Actions of ToolWelcome must have an onClick, so the sample buttons get this one and can be
 * pressed without any effect.
 */
const doNothing = () => {}

/**
 * Picks the fields for the example without steps. Leaving out steps, examples and note here is
 * what keeps them from being shown, since ToolWelcome skips each of them when it is absent.
 * Spreading WELCOME instead would bring them back. The label is left out as well, because that
 * example sets its own.
 */
const { tool, picture, title, description } = WELCOME

/**
 * The two welcomes differ in their actions too: with two of them, the first becomes the primary
 * button and the second a secondary one, while the example without any has no row of buttons. In
 * the embedded hint, the empty setup has to come after the spread of HINT, or the sample's own
 * setup would win. That hint has no button and is always open, as it already sits within a
 * popover.
 */
export default {
  title: 'Introductions',
  examples: {
    'In place of the first record': () => (
      <ToolWelcome
        content={WELCOME}
        actions={[
          { label: 'Add an expense', onClick: doNothing },
          { label: 'Ask Quorvin', onClick: doNothing },
        ]}
      />
    ),
    'Without steps': () => (
      <ToolWelcome content={{ tool, picture, title, description, label: 'Travel Expenses' }} />
    ),
    'Below a header': () => <ToolHint content={HINT} />,
    'Inside another help': () => (
      <HelpPopover title="Expense Tracker">
        <ToolHint content={{ ...HINT, setup: [] }} embedded />
      </HelpPopover>
    ),
  },
} satisfies GalleryEntry
