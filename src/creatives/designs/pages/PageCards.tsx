import { memo } from 'react'
import { PlainList } from '../../../kit/ui/index.ts'
import type { DesignPage } from '../../document/records.ts'
import { useOpenDesignState } from '../../panel/useStudio.ts'
import { PageMiniArt } from './PageMiniArt.tsx'

/** Thumbnails of all pages of the open design. Clicking one opens the page. */
export function PageCards({ onPage }: { onPage: (page: number) => void }) {
  const { pages, currentIndex } = useOpenDesignState((state) => ({
    pages: state.document?.pages,
    currentIndex: state.page,
  }))
  // The fields of the first page are stored in the document itself. Select only these fields, so
  // that a change on another page doesn't re-render the first one.
  const first = useOpenDesignState(({ document }) => document && getFirstPageOfDocument(document))
  if (!first) return null
  return (
    <PlainList className="qv-page-cards">
      {[first, ...(pages ?? [])].map((page, index) => (
        <PageCard
          key={index}
          page={page}
          index={index}
          isShown={index === currentIndex}
          onPage={onPage}
        />
      ))}
    </PlainList>
  )
}

const getFirstPageOfDocument = ({
  title,
  width,
  height,
  background,
  elements,
}: DesignPage): DesignPage => ({
  title,
  width,
  height,
  background,
  elements,
})

interface PageCardProps {
  page: DesignPage
  index: number
  isShown: boolean
  onPage: (page: number) => void
}

const PageCard = memo(({ page, index, isShown, onPage }: PageCardProps) => (
  <li>
    <button
      type="button"
      aria-label={`Open page ${index + 1}: ${page.title}`}
      aria-current={isShown ? 'page' : undefined}
      onClick={() => onPage(index)}
    >
      <PageMiniArt page={page} />
      <span>
        {index + 1}. {page.title}
      </span>
    </button>
  </li>
))
PageCard.displayName = 'PageCard'
