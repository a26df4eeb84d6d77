import { memo } from 'react'
import { PlainList } from '../../../kit/ui/index.ts'
import { pagesOf } from '../../document/pages.ts'
import type { DesignPage } from '../../document/records.ts'
import { useDesign } from '../../panel/useStudio.ts'
import { PageMiniArt } from './PageMiniArt.tsx'

/** All pages as small pictures. */
export function PageCards({ onPage }: { onPage: (page: number) => void }) {
  const { document, shown } = useDesign((open) => ({ document: open.document, shown: open.page }))
  return (
    <PlainList className="qv-page-cards">
      {document &&
        pagesOf(document).map((page, place) => (
          <PageCard
            key={place}
            page={page}
            place={place}
            isShown={place === shown}
            onPage={onPage}
          />
        ))}
    </PlainList>
  )
}

interface PageCardProps {
  page: DesignPage
  place: number
  isShown: boolean
  onPage: (page: number) => void
}

const PageCard = memo(({ page, place, isShown, onPage }: PageCardProps) => (
  <li>
    <button
      type="button"
      aria-label={`Open page ${place + 1}: ${page.title}`}
      aria-current={isShown ? 'page' : undefined}
      onClick={() => onPage(place)}
    >
      <PageMiniArt page={page} />
      <span>
        {place + 1}. {page.title}
      </span>
    </button>
  </li>
))
PageCard.displayName = 'PageCard'
