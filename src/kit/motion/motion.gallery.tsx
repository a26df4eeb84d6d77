/*
 * Shows the motion components in four gallery examples. The first leaves the open state to the
 * `<details>` element, while the others hold it in `useState` and change it with a button. In the
 * last one, `MenuMotion` opens and closes the menu, `MenuPages` switches between two pages inside
 * it, and a counter makes finished exits visible.
 */
import { useState } from 'react'
import type { GalleryEntry } from '../gallery/entries.ts'
import { Button } from '../ui/index.ts'
import { AnimatedCollapse } from './AnimatedCollapse.tsx'
import { AnimatedDetails } from './AnimatedDetails.tsx'
import { ControlledDetails } from './ControlledDetails.tsx'
import { MenuMotion } from './MenuMotion.tsx'
import { MenuPages } from './MenuPages.tsx'

const story = 'Dana opened the quote twice yesterday. It expires on Friday.'

export default {
  title: 'Motion',
  examples: {
    Details: () => (
      <AnimatedDetails>
        <summary>Harbor Street roof</summary>
        <p>{story}</p>
      </AnimatedDetails>
    ),
    'Details that follow a value': () => {
      const [open, setOpen] = useState(false)
      return (
        <>
          <Button onClick={() => setOpen(!open)}>Show the gutters</Button>
          <ControlledDetails open={open}>
            <summary>Milton Bakery gutters</summary>
            <p>{story}</p>
          </ControlledDetails>
        </>
      )
    },
    Collapse: () => {
      // The block becomes inert as soon as this turns false, so its link can't take the focus
      // during the collapse. The children are unmounted when the collapse ends, because
      // `keepMounted` isn't set.
      const [open, setOpen] = useState(false)
      return (
        <>
          <Button aria-expanded={open} onClick={() => setOpen(!open)}>
            Show the repair
          </Button>
          <AnimatedCollapse open={open}>
            <p>
              {story} <a href="#motion">Oak Lane repair</a>
            </p>
          </AnimatedCollapse>
        </>
      )
    },
    'Menu with pages': () => {
      const [open, setOpen] = useState(false)
      // This state lives outside the menu, so a menu closed on `files` reopens on that page, and
      // without a slide, because `MenuPages` mounts anew with it.
      const [page, setPage] = useState('first')
      // Goes up when an exit has finished, not on the click. Reopening the menu halfway through
      // its exit leaves the count unchanged.
      const [exits, setExits] = useState(0)
      return (
        <>
          <Button aria-expanded={open} onClick={() => setOpen(!open)}>
            Add
          </Button>
          <output aria-label="Times closed">{exits}</output>
          <MenuMotion open={open} direction="up" onExited={() => setExits(exits + 1)}>
            <MenuPages page={page} depth={page === 'first' ? 0 : 1} active={open}>
              {page === 'first' ? (
                <Button onClick={() => setPage('files')}>Files</Button>
              ) : (
                <>
                  <Button onClick={() => setPage('first')}>Back</Button>
                  <p>{story}</p>
                </>
              )}
            </MenuPages>
          </MenuMotion>
        </>
      )
    },
  },
} satisfies GalleryEntry
