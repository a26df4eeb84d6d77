import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { renderIcon } from '../../../kit/icons/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import type { PanelProps } from '../../../kit/panels/index.ts'
import {
  EmptyState,
  PanelFrame,
  SearchField,
  Select,
  Toolbar,
  useIsPhone,
  useAnnounceResultCount,
} from '../../../kit/ui/index.ts'
import { ExpandIcon } from '../../../kit/ui/lists/RowOpenButton.tsx'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { FAQ_CATEGORIES, type FaqItem } from './faqs.tsx'
import { findHelpQuestions, normalizeQuery } from './findHelpQuestions.ts'
import './faq.css'

interface FaqPanelProps extends PanelProps {
  onOpenGuide: () => void
}

const CATEGORY_OPTIONS = [
  { value: 'all', label: 'All questions' },
  ...FAQ_CATEGORIES.map(({ id, label }) => ({ value: id, label })),
]

export default function FaqPanel({ onOpenGuide, ...props }: FaqPanelProps) {
  const isPhone = useIsPhone()
  const [search, setSearch] = useState('')
  const [category, setCategory] = useState('all')
  const [openKeys, setOpenKeys] = useState<readonly string[]>([])

  usePanelAdapter({
    view: 'faqs',
    filters: { search },
    selected: { expanded: openKeys.join(', ') },
  })

  const matchingCategories = findHelpQuestions(search, isPhone ? category : 'all')
  const count = matchingCategories.reduce((sum, { items }) => sum + items.length, 0)
  const hasQuery = normalizeQuery(search) !== ''
  useAnnounceResultCount(hasQuery ? count : undefined, search)
  const toggleQuestion = (key: string) =>
    setOpenKeys((keys) =>
      keys.includes(key) ? keys.filter((openKey) => openKey !== key) : [...keys, key],
    )

  return (
    <PanelFrame
      {...props}
      toolGroup="help"
      icon="help"
      title={isPhone ? 'FAQs' : 'Frequently Asked Questions'}
      scrollKey={category}
      subheader={
        <Toolbar>
          <SearchField label="Search FAQs" debounceMs={0} value={search} onChange={setSearch} />
          {isPhone && (
            <Select
              aria-label="FAQ category"
              className="qv-help-category"
              value={category}
              options={CATEGORY_OPTIONS}
              onChange={(next) => {
                setCategory(next)
                setSearch('')
              }}
            />
          )}
          {hasQuery && (
            <p className="qv-faq-count">
              {count === 0 ? 'No results found.' : `${formatCountWithNoun(count, 'result')} found`}
            </p>
          )}
        </Toolbar>
      }
      footer={
        <p className="qv-faq-footer">
          Can&apos;t find your answer? Say <strong>&quot;help&quot;</strong> in chat or visit the{' '}
          <button type="button" onClick={onOpenGuide}>
            Help Guide
          </button>
          .
        </p>
      }
    >
      {matchingCategories.length === 0 && (
        <EmptyState
          icon="search"
          title="No FAQs match your search."
          text={
            <>
              Try different keywords, or say <strong>&quot;help&quot;</strong> in chat.
            </>
          }
        />
      )}
      {matchingCategories.map(({ id, label, icon, items }) => (
        <section key={id} className="qv-faq" aria-label={label}>
          <h3>
            {renderIcon(icon)}
            <span>{label}</span> ({items.length})
          </h3>
          {items.map(({ key, ...item }) => (
            <FaqQuestion
              key={key}
              item={item}
              isOpen={openKeys.includes(key)}
              onToggle={() => toggleQuestion(key)}
            />
          ))}
        </section>
      ))}
    </PanelFrame>
  )
}

interface QuestionProps {
  item: FaqItem
  isOpen: boolean
  onToggle: () => void
}

function FaqQuestion({ item: { q, a, tip }, isOpen, onToggle }: QuestionProps) {
  return (
    <div className="qv-faq-item">
      <button type="button" aria-expanded={isOpen} onClick={onToggle}>
        <ExpandIcon />
        {q}
      </button>
      <AnimatedCollapse open={isOpen}>
        <div className="qv-faq-answer">
          <p>{a}</p>
          {tip && (
            <p className="qv-faq-tip">
              <span aria-hidden="true">💡</span> {tip}
            </p>
          )}
        </div>
      </AnimatedCollapse>
    </div>
  )
}
