import { Globe } from 'lucide-react'
import { useState } from 'react'
import { NewTabLink } from '../../../kit/ui/index.ts'
import { formatDate } from '../../../lib/time.ts'
import { readSourceLinks, type SourceLink } from './sources.ts'
import './sources.css'

const MAX_SOURCES = 5

/** The websites that an answer is based on. */
export function SourceChips({ sources }: { sources: unknown }) {
  const links = readSourceLinks(sources)
  if (links.length === 0) return null
  const hiddenCount = links.length - MAX_SOURCES
  return (
    <div className="qv-response-sources">
      <span>Sources:</span>
      {links.slice(0, MAX_SOURCES).map((source) => (
        <NewTabLink
          key={source.host}
          href={source.link}
          title={getSourceTitleWithSavedDate(source)}
        >
          <SiteIcon {...source} />
        </NewTabLink>
      ))}
      {hiddenCount > 0 && <span>+{hiddenCount}</span>}
    </div>
  )
}

function SiteIcon({ icon, host }: SourceLink) {
  const [isBroken, setBroken] = useState(icon === '')
  if (isBroken) return <Globe size={14} role="img" aria-label={host} />
  return (
    <img
      src={icon}
      alt={host}
      loading="lazy"
      referrerPolicy="no-referrer"
      onError={() => setBroken(true)}
    />
  )
}

function getSourceTitleWithSavedDate({ title, host, savedAt }: SourceLink): string {
  const day = formatDate(savedAt)
  return [title ?? host, day && `Saved ${day}`].filter(Boolean).join(' · ')
}
