/*
 * Lets the account owner pick an industry and, optionally, a specialty that guides the AI's help.
 * Both values live in the setup choices, and changing the industry resets the specialty, so the
 * cards ignore a press on the current industry. Users who are known not to own the account see a
 * card that explains who manages these choices.
 */
import { Card, Cards, HintText, SelectField } from '../../../kit/ui/index.ts'
import { INDUSTRIES } from '../../../settings/index.ts'
import type { SetupScreenProps } from '../setup.ts'
import { AccountChoiceSetCard } from './AccountChoiceSetCard.tsx'
import { ScreenHead } from './ScreenHead.tsx'

export function SetupSpecialtyScreen({
  choices,
  choose,
  isOwner,
  specialties,
  editableToolMenu,
}: SetupScreenProps) {
  // With an empty list the field is disabled even after loading, but it still displays the current
  // value.
  const { options, isLoading } = specialties
  // Null is a real value here and stands for the entry 'General / no specialty'.
  const { specialty } = choices
  // Whether the saved specialty is missing from the options, for example because the list couldn't
  // be loaded.
  const isUnlisted = specialty !== null && !options.some(({ value }) => value === specialty)
  return (
    <>
      <ScreenHead title="Choose Your AI’s Knowledge Focus">
        Give Quorvin a starting point. This guides its help without limiting what you can ask.
      </ScreenHead>
      {isOwner === false ? (
        <AccountChoiceSetCard label="knowledge focus" editableToolMenu={editableToolMenu} />
      ) : (
        <>
          <Cards size="small">
            {INDUSTRIES.map(({ value, label }) => (
              <Card
                key={value}
                title={label}
                pressed={choices.industry === value}
                onOpen={() => {
                  // Do nothing if the industry is already selected, because changing it would reset
                  // the specialty.
                  if (choices.industry !== value) choose({ industry: value })
                }}
              />
            ))}
          </Cards>
          <SelectField
            id="qv-setup-specialty"
            label="Specialty"
            options={[
              { value: null, label: isLoading ? 'Loading specialties…' : 'General / no specialty' },
              ...options,
              ...(isUnlisted ? [{ value: specialty, label: 'Your saved specialty' }] : []),
            ]}
            value={specialty}
            disabled={isLoading || options.length === 0}
            onChange={(next) => choose({ specialty: next })}
          />
          <HintText>You can refine your knowledge focus in Account Settings at any time.</HintText>
        </>
      )}
    </>
  )
}
