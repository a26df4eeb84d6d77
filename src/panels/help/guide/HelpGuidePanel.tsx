import { useMemo, useState } from 'react'
import { useUploadPolicy } from '../../../files/index.ts'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import type { PanelProps } from '../../../kit/panels/index.ts'
import {
  Button,
  PanelFrame,
  PanelTabs,
  Select,
  Toolbar,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import { HELP_GUIDE_CATALOG, type HelpGuideCategory } from './catalog.ts'
import { GuideHeading } from './GuideHeading.tsx'
import { withLiveFileFormats } from './liveFormats.ts'
import { scrollGuideToTop } from './scrollGuideToTop.ts'
import { HelpGuideStartPage } from './HelpGuideStartPage.tsx'
import { TopicSection } from './TopicSection.tsx'
import './guide.css'

const CATEGORIES = HELP_GUIDE_CATALOG.map(({ id, label }) => ({ value: id, label }))

export default function HelpGuidePanel(props: PanelProps) {
  const isPhone = useIsPhone()
  const [categoryId, setCategoryId] = useState('start')
  const { policy } = useUploadPolicy('chat_send')
  usePanelAdapter({ view: categoryId })

  const category = useMemo(() => {
    const catalogCategory = HELP_GUIDE_CATALOG.find(({ id }) => id === categoryId)
    return catalogCategory && withLiveFileFormats(catalogCategory, policy)
  }, [categoryId, policy])
  const selector = { value: categoryId, options: CATEGORIES, onChange: setCategoryId }

  return (
    <PanelFrame
      {...props}
      toolGroup="help"
      icon="help"
      title="Help Guide"
      note="Just type or speak naturally — Quorvin routes your request to the right system."
      closeLabel="Close"
      scrollKey={categoryId}
      subheader={
        isPhone ? (
          <Toolbar>
            <Select aria-label="Help category" className="qv-help-category" {...selector} />
          </Toolbar>
        ) : (
          <PanelTabs label="Help category" {...selector} />
        )
      }
    >
      {category && category.topics.length > 0 ? (
        <HelpGuideTopics key={categoryId} category={category} />
      ) : (
        <HelpGuideStartPage />
      )}
      <p className="qv-guide-end">
        Quorvin by Lanthorn Works • Say &quot;help&quot; anytime in chat
      </p>
    </PanelFrame>
  )
}

function HelpGuideTopics({ category }: { category: HelpGuideCategory }) {
  const isPhone = useIsPhone()
  /** `request` counts the clicks, so that clicking the same topic again scrolls to it again. */
  const [scrollTarget, setScrollTarget] = useState({ to: '', request: 0 })
  const { title, tagline, topics } = category
  return (
    <>
      <GuideHeading title={title}>{tagline}</GuideHeading>
      {!isPhone && topics.length > 1 && (
        <nav className="qv-guide-jumps" aria-label="Topics">
          {topics.map((topic) => (
            <Button
              key={topic.id}
              size="small"
              onClick={() =>
                setScrollTarget(({ request }) => ({ to: topic.id, request: request + 1 }))
              }
            >
              {topic.title.replace(/^Quorvin /, '')}
            </Button>
          ))}
        </nav>
      )}
      {topics.map((topic) => (
        <TopicSection
          key={topic.id}
          topic={topic}
          scrollRequest={scrollTarget.to === topic.id ? scrollTarget.request : undefined}
          onScrollTop={scrollGuideToTop}
        />
      ))}
    </>
  )
}
