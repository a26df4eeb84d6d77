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
import { scrollToTop } from './scrollToTop.ts'
import { StartPage } from './StartPage.tsx'
import { TopicSection } from './TopicSection.tsx'
import './guide.css'

const CATEGORIES = HELP_GUIDE_CATALOG.map(({ id, label }) => ({ value: id, label }))

export default function HelpGuidePanel(props: PanelProps) {
  const phone = useIsPhone()
  const [chosen, setChosen] = useState('start')
  const { policy } = useUploadPolicy('chat_send')
  usePanelAdapter({ view: chosen })

  const category = useMemo(() => {
    const written = HELP_GUIDE_CATALOG.find(({ id }) => id === chosen)
    return written && withLiveFileFormats(written, policy)
  }, [chosen, policy])
  const selector = { value: chosen, options: CATEGORIES, onChange: setChosen }

  return (
    <PanelFrame
      {...props}
      family="help"
      icon="help"
      title="Help Guide"
      note="Just type or speak naturally — Quorvin routes your request to the right system."
      closeLabel="Close"
      subject={chosen}
      top={
        phone ? (
          <Toolbar>
            <Select aria-label="Help category" className="qv-help-category" {...selector} />
          </Toolbar>
        ) : (
          <PanelTabs label="Help category" {...selector} />
        )
      }
    >
      {category && category.topics.length > 0 ? (
        <Topics key={chosen} category={category} />
      ) : (
        <StartPage />
      )}
      <p className="qv-guide-end">
        Quorvin by Lanthorn Works • Say &quot;help&quot; anytime in chat
      </p>
    </PanelFrame>
  )
}

function Topics({ category }: { category: HelpGuideCategory }) {
  const phone = useIsPhone()
  const [jump, setJump] = useState({ to: '', request: 0 })
  const { title, tagline, topics } = category
  return (
    <>
      <GuideHeading title={title}>{tagline}</GuideHeading>
      {!phone && topics.length > 1 && (
        <nav className="qv-guide-jumps" aria-label="Topics">
          {topics.map((topic) => (
            <Button
              key={topic.id}
              size="small"
              onClick={() => setJump(({ request }) => ({ to: topic.id, request: request + 1 }))}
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
          request={jump.to === topic.id ? jump.request : undefined}
          onScrollTop={scrollToTop}
        />
      ))}
    </>
  )
}
