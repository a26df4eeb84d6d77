import { useState } from 'react'
import { Button, Popover, SelectField, TextField } from '../../../kit/ui/index.ts'
import { truncateWithEllipsis } from '../../../lib/text.ts'
import { getResearchCompanyName } from '../state.ts'
import { useMarketState, useMarket, useSearchTabState } from '../useMarket.ts'

/**
 * Lets the user enter the question that a deep dive should answer about businesses, or reuse a
 * question from an earlier deep dive (`earlierQuestions`). Users see it as the "research focus."
 */
export function ResearchQuestionChooser({
  earlierQuestions,
}: {
  earlierQuestions: readonly string[]
}) {
  const market = useMarket()
  const companyName = useMarketState(getResearchCompanyName)
  const researchQuestion = useSearchTabState((searchTab) => searchTab.researchQuestion)
  const [button, setButton] = useState<HTMLButtonElement | null>(null)
  const [isOpen, setOpen] = useState(false)
  // Hide the displayed deep dives, because they answer the previous question.
  const changeResearchQuestion = (text: string) =>
    market.changeCurrentSearchTab({ researchQuestion: text, showsDeepDives: false })
  const question = researchQuestion.trim()
  return (
    <>
      <Button
        ref={setButton}
        tone="quiet"
        size="small"
        className="qv-market-focus-button"
        icon="target"
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        Focus: {question ? truncateWithEllipsis(question, 32) : 'General overview'}
      </Button>
      {isOpen && (
        <Popover
          anchor={button}
          align="end"
          role="dialog"
          aria-label="Research focus"
          className="qv-market-focus"
          onClose={() => setOpen(false)}
        >
          <TextField
            label={`Deep research for ${companyName}`}
            placeholder="Optional focus, such as finding referral partners"
            maxLength={300}
            value={researchQuestion}
            onChange={changeResearchQuestion}
            onKeyDown={({ key }) => {
              if (key === 'Enter') setOpen(false)
            }}
          />
          {earlierQuestions.length > 0 && (
            <SelectField
              label="Saved research focus"
              value={earlierQuestions.includes(question) ? question : ''}
              onChange={changeResearchQuestion}
              options={[
                { value: '', label: 'General overview' },
                ...earlierQuestions.map((text) => ({ value: text, label: text })),
              ]}
            />
          )}
        </Popover>
      )}
    </>
  )
}
