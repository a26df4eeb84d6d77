/*
 * Renders a menu button that lists the models by group and reports the chosen id to its parent.
 * The roster comes from useModelRoster, and groupAiModels turns it into headings with models, or
 * into a built-in list while the roster is empty. The selected id is owned by the parent; here it
 * only determines the check mark, the label and the dot. The same roster also decides which
 * restriction notices appear below the full-size button.
 */
import { ChevronDown, GraduationCap } from 'lucide-react'
import { UiIcon } from '../../../kit/icons/index.ts'
import { Menu, type MenuEntry } from '../../../kit/ui/index.ts'
import { groupAiModels, type ModelRoster } from './roster.ts'
import { useModelRoster } from './useModelRoster.ts'
import './model-picker.css'

interface ModelPickerProps {
  model: string
  setModel: (model: string) => void
  /**
   * Whether to use the compact version for the composer. Its button says "Model" instead of the
   * model's name, and there are no notices.
   */
  compact?: boolean
  personaName?: string
  onLearnAboutModels: () => void
}

/** Menu to select the model for the next message. */
export function ModelPicker(props: ModelPickerProps) {
  const { model, setModel, compact = false, personaName = 'Quorvin', onLearnAboutModels } = props
  const roster = useModelRoster()
  const groups = groupAiModels(roster)
  // Undefined if the selected model is in none of the displayed groups, for example because its
  // group has no heading. The button then displays the bare id and the default dot color.
  const current = groups.flatMap((group) => group.models).find(({ id }) => id === model)
  const title = `Choose the model to power ${personaName}`

  const items: MenuEntry[] = [
    { heading: title },
    {
      label: 'Learn about models',
      icon: <GraduationCap />,
      onSelect: onLearnAboutModels,
    },
    ...groups.flatMap((group): MenuEntry[] => [
      { heading: group.heading },
      ...group.models.map(({ id, label, dot }) => ({
        id,
        label,
        icon: <Dot color={dot} />,
        checked: id === model,
        // The menu doesn't mark the entry itself: the check mark moves once the parent passes the
        // new id back as the model.
        onSelect: () => setModel(id),
      })),
    ]),
  ]
  const label = current?.label ?? model
  return (
    <div className="qv-model-picker" data-compact={compact || undefined}>
      <Menu
        label="AI models"
        items={items}
        align={compact ? 'end' : 'start'}
        className={compact ? 'qv-composer-model-menu' : 'qv-model-menu'}
        trigger={(trigger) => (
          <button
            {...trigger}
            type="button"
            className={compact ? 'qv-composer-model-trigger' : 'qv-model-trigger'}
            aria-label={compact ? title : `Choose AI model: ${label}`}
          >
            {compact ? (
              'Model'
            ) : (
              <>
                <Dot color={current?.dot} />
                <span>{label}</span>
              </>
            )}
            <ChevronDown aria-hidden="true" />
          </button>
        )}
      />
      {!compact && <ModelRestrictionsNotice {...roster} />}
    </div>
  )
}

/**
 * An empty color counts as missing, hence "||" instead of "??".
 */
const Dot = ({ color }: { color: string | undefined }) => (
  <span className="qv-model-dot" style={{ backgroundColor: color || '#f57f32' }} />
)

/** Explains why some models are missing. */
function ModelRestrictionsNotice(roster: ModelRoster) {
  // The service's own message wins. An empty one is replaced, too, so that a notice never appears
  // without text.
  const phi = roster.phi_mode_message || 'HIPAA mode: AI restricted to HIPAA-eligible models.'
  const confidential =
    roster.confidential_mode_message || 'Confidential Mode: approved provider roster enforced.'
  return (
    <>
      {roster.phi_mode && (
        <p className="qv-model-notice" title={phi}>
          <UiIcon name="shield" /> {phi}
        </p>
      )}
      {roster.confidential_mode && (
        <p className="qv-model-notice" title={confidential}>
          <UiIcon name="lock" /> {confidential}
        </p>
      )}
    </>
  )
}
