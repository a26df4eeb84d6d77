import { useState } from 'react'
import type { GalleryEntry } from '../../kit/gallery/entries.ts'
import type { TeamAccess } from './access.ts'
import { TeamAccessSection } from './TeamAccessSection.tsx'

export default {
  title: 'Team access',
  examples: {
    'For newsletters': () => {
      const [access, setAccess] = useState<TeamAccess | null>(null)
      return (
        <>
          <TeamAccessSection type="newsletters" onAccess={setAccess} />
          <output aria-label="May make changes">
            {access ? String(!access.team || access.can_work) : 'not known yet'}
          </output>
        </>
      )
    },
  },
} satisfies GalleryEntry
