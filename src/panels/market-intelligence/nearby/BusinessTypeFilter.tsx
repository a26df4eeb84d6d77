/*
 * Draws the section where the user picks business types, by hand or from suggestions based on a
 * described goal. The selection, the goal and the suggestions all live in `criteria`, so this
 * component only displays them and reports changes. Suggested types are merely shown at first;
 * applying them replaces the current selection and clears the suggestion.
 */
import {
  Button,
  CheckboxField,
  FieldGroup,
  HelpTrigger,
  Section,
  TextAreaField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { MAX_TYPES } from './nearbySearchState.ts'
import type { NearbyCriteria } from './useNearbyCriteria.ts'

/**
 * Lets the user choose which types of businesses to search for. If none is selected, all types are
 * included.
 */
export function BusinessTypeFilter({ criteria }: { criteria: NearbyCriteria }) {
  const { values, config, changeCriteria, changeGoal } = criteria
  const { types, goal, suggestedTypes } = values
  // Until the configuration has loaded, there are no checkboxes, and types that are already
  // selected are shown by their key.
  const categories = config.data?.categories ?? {}
  // If only `gym` has a label, "Gyms", the keys `gym` and `spa` give "Gyms · spa". An empty list
  // gives an empty string, which the suggestion bar relies on to show its fallback text.
  const formatCategoryLabels = (keys: readonly string[]) =>
    keys.map((key) => categories[key]?.label ?? key).join(' · ')
  // `MAX_TYPES` is enforced twice: suggestions are cut to that length, and at the limit the
  // unchecked boxes are disabled. Checked ones stay enabled, so that the user can free a place. A
  // goal counts without its outer spaces, so "  gym  " has 3 characters and is too short for
  // suggestions.
  return (
    <Section
      title="Business types"
      icon="building"
      hint={types.length > 0 ? formatCategoryLabels(types) : 'All types'}
    >
      <TextAreaField
        label="What are you looking for? (optional)"
        placeholder="Describe the businesses you want to reach and why."
        rows={2}
        maxLength={500}
        value={goal}
        onChange={changeGoal}
      />
      <Toolbar>
        <Button
          size="small"
          icon="sparkles"
          disabled={goal.trim().length < 5}
          onClick={() => void criteria.suggestTypes()}
        >
          Suggest business types
        </Button>
        <HelpTrigger title="Suggested business types">
          <p>
            Quorvin suggests categories from your goal. Review and apply them before searching. This
            does not contact businesses or invent their employee counts.
          </p>
        </HelpTrigger>
      </Toolbar>
      {suggestedTypes && (
        <Toolbar role="status">
          <span>
            <b>Suggested types</b>{' '}
            {formatCategoryLabels(suggestedTypes) ||
              'No specific category suggested. Choose types below.'}
          </span>
          {suggestedTypes.length > 0 && (
            <Button
              size="small"
              onClick={() =>
                changeCriteria({ types: suggestedTypes.slice(0, MAX_TYPES), suggestedTypes: null })
              }
            >
              Use these types
            </Button>
          )}
        </Toolbar>
      )}
      <FieldGroup label={`Choose up to ${MAX_TYPES} types.`}>
        <div className="qv-market-types">
          {Object.entries(categories).map(([key, { label }]) => (
            <CheckboxField
              key={key}
              label={label}
              value={types.includes(key)}
              disabled={types.length >= MAX_TYPES && !types.includes(key)}
              onChange={(isChosen) =>
                changeCriteria({
                  types: isChosen ? [...types, key] : types.filter((other) => other !== key),
                })
              }
            />
          ))}
        </div>
      </FieldGroup>
      {types.length > 0 && (
        <div>
          <Button tone="quiet" size="small" onClick={() => changeCriteria({ types: [] })}>
            All types
          </Button>
        </div>
      )}
    </Section>
  )
}
