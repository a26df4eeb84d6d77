/** Explains the three modes that each permission can have. */
export const PermissionGuide = () => (
  <dl className="qv-mailbox-modes" aria-label="Permission options">
    {MODE_GUIDE.map(([name, meaning]) => (
      <div key={name}>
        <dt>{name}</dt>
        <dd>{meaning}</dd>
      </div>
    ))}
  </dl>
)

const MODE_GUIDE = [
  ['Off', "Don't use this action."],
  ['Ask me first', 'Review before it runs.'],
  ['Automatic', 'Run when requested or matched by a rule.'],
] as const
