import { useState } from 'react'
import {
  Button,
  FieldGrid,
  HintText,
  Section,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import { DESIGN_BRIEF_STEPS, isSingleLineQuestion } from './questions.ts'
import './questionnaire.css'

/** Answers by the key of their question. */
type Answers = Readonly<Record<string, string>>

/** The texts of questions by their key. */
type Questions = Readonly<Record<string, string>>

interface DesignQuestionnaireProps {
  value: Answers
  onChange: (answers: Record<string, string>) => void
  disabled?: boolean
  /**
   * Renders the questions without the surrounding section, for places that have their own heading.
   */
  embedded?: boolean
}

/**
 * A questionnaire about the user's taste, design references and audience, which guides new designs.
 * All answers are optional.
 */
export function DesignQuestionnaire({ embedded = false, ...props }: DesignQuestionnaireProps) {
  // Only one step is open at a time: a section collapses when its `initiallyOpen` becomes false.
  const [openStep, setOpenStep] = useState<string | null>(DESIGN_BRIEF_STEPS[0]?.key ?? null)
  const questionSections = (
    <div className="qv-questionnaire">
      <HintText>
        Optional. Answer only what helps shape the design. Company/contact information, logos,
        colors and fonts belong in their existing controls.
      </HintText>
      {DESIGN_BRIEF_STEPS.map(({ key, title, hint, questions, more }) => (
        <Section
          key={key}
          title={title}
          hint={formatAnsweredCount(questions, props.value)}
          initiallyOpen={key === openStep}
          onOpen={() => setOpenStep(key)}
          onClose={() => setOpenStep((now) => (now === key ? null : now))}
        >
          <HintText>{hint}</HintText>
          <DesignQuestionFields questions={questions} {...props} />
          {more && <ExtraReferenceQuestions questions={more} {...props} />}
        </Section>
      ))}
    </div>
  )
  return embedded ? (
    questionSections
  ) : (
    <Section title="Aesthetic Design Questionnaire">{questionSections}</Section>
  )
}

function formatAnsweredCount(questions: Questions, givenAnswers: Answers): string {
  const count = Object.keys(questions).filter((key) => givenAnswers[key]?.trim()).length
  return count > 0 ? `${count} answered` : 'Optional'
}

type QuestionsProps = Omit<DesignQuestionnaireProps, 'embedded'> & { questions: Questions }

function DesignQuestionFields({ questions, value, onChange, disabled }: QuestionsProps) {
  return (
    <FieldGrid columns={2}>
      {Object.entries(questions).map(([key, label]) => {
        const field = {
          label,
          disabled,
          assistantFieldName: `creative_question_${key}`,
          maxLength: 2000,
          value: value[key] ?? '',
          onChange: (answer: string) => onChange({ ...value, [key]: answer }),
        }
        return isSingleLineQuestion(key) ? (
          <TextField key={key} {...field} placeholder="Website, app name or URL" />
        ) : (
          <TextAreaField key={key} {...field} rows={2} />
        )
      })}
    </FieldGrid>
  )
}

function ExtraReferenceQuestions(props: QuestionsProps) {
  const { reference_3, reference_4 } = props.value
  const [isShown, setShown] = useState(Boolean(reference_3 || reference_4))
  return (
    <>
      {isShown && <DesignQuestionFields {...props} />}
      <Button tone="quiet" size="small" aria-expanded={isShown} onClick={() => setShown(!isShown)}>
        {isShown ? 'Hide extra references' : '+ More references'}
      </Button>
    </>
  )
}
