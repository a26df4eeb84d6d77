/*
 * Shows the knowledge focus step, in which the industry cards and the specialty field both write
 * to the setup choices through `choose`. The screen keeps no state of its own, so a press becomes
 * visible when the parent passes the updated `choices` back.
 */
import { Card, Cards, Hint, SelectField } from '../../../kit/ui/index.ts'
import { INDUSTRIES } from '../../../settings/index.ts'
import type { Setup } from '../setup.ts'
import { AccountChoiceSetCard, ScreenHead } from './ScreenHead.tsx'

/**
 * Only an `isOwner` of exactly false hides the choices; any other value, such as undefined, shows
 * them.
 */
export function FocusScreen({ choices, choose, isOwner, specialties, menu }: Setup) {
  // An empty list disables the specialty field just as loading does, because the null entry would
  // then be its only option.
  const { options, isLoading } = specialties
  return (
    <>
      <ScreenHead title="Choose Your AI’s Knowledge Focus">
        Give Quorvin a starting point. This guides its help without limiting what you can ask.
      </ScreenHead>
      {isOwner === false ? (
        <AccountChoiceSetCard label="knowledge focus" menu={menu} />
      ) : (
        <>
          <Cards size="small">
            {INDUSTRIES.map(({ value, label }) => (
              <Card
                key={value}
                title={label}
                pressed={choices.industry === value}
                onOpen={() => choose({ industry: value })}
              />
            ))}
          </Cards>
          <SelectField
            id="qv-setup-specialty"
            label="Specialty"
            options={[
              { value: null, label: isLoading ? 'Loading specialties…' : 'General / no specialty' },
              ...options,
            ]}
            value={choices.specialty}
            disabled={isLoading || options.length === 0}
            onChange={(specialty) => choose({ specialty })}
          />
          <Hint>You can refine your knowledge focus in Account Settings at any time.</Hint>
        </>
      )}
    </>
  )
}
