import { join } from 'node:path'
import { RuleTester } from 'oxlint/plugins-dev'
import { describe, it } from 'vitest'
import plugin from './lint-rules.js'

RuleTester.describe = describe
RuleTester.it = it
const tester = new RuleTester()

const inFile = (file) => (code) => ({ code, filename: join(process.cwd(), 'src', file) })
const inPanel = inFile('panels/ladders/LaddersPanel.tsx')
/** Expects the same message for all cases. */
const expectMessage = (message, cases) => cases.map((each) => ({ ...each, errors: [{ message }] }))

tester.run('import-direction', plugin.rules['import-direction'], {
  valid: [
    inPanel("import { List } from '../../kit/ui/index.ts'"),
    inPanel("import { openPlan } from '../plans/index.ts'"),
    inFile('app/layout/panels.ts')("import { ladders } from '../../panels/ladders/panel.ts'"),
  ],
  invalid: [
    ...expectMessage(/can't import/, [
      inPanel("import { app } from '../../app/state/app.ts'"),
      inFile('kit/ui/Ladder.tsx')("export * from '../../panels/ladders/ladders.ts'"),
      inFile('kit/data/useLadder.ts')("import { List } from '../ui/index.ts'"),
    ]),
    ...expectMessage(/through its index/, [
      inPanel("import { readPlan } from '../plans/plans.ts'"),
    ]),
  ],
})

tester.run('use-safe-version', plugin.rules['use-safe-version'], {
  valid: [
    '<Button icon="delete">Delete</Button>',
    '<Button icon="delete">{label}</Button>',
    '<Button icon="delete" aria-label={label} />',
    '<Button {...button} />',
    '<a href="#top">Up</a>',
    '<Button icon="back">Back to ladders</Button>',
    "<Button data-qv-way-back={isOpen ? '' : undefined}>{isOpen ? 'Back' : 'Cancel'}</Button>",
    '<Button>Back to top</Button>',
    '<IconButton icon={<ArrowLeft />} label={`Previous ${rung}`} />',
  ].map(inPanel),
  invalid: [
    ...expectMessage(/IconButton/, [
      inPanel('<Button icon="delete" onClick={remove} />'),
      inPanel('<button className="qv-ladder">\n</button>'),
    ]),
    ...expectMessage(/data-qv-way-back/, [
      inPanel('<Button onClick={leave}>\n  Back to ladders\n</Button>'),
      inPanel("<button>{isOpen ? 'Back' : 'Cancel'}</button>"),
      inPanel('<Button>‹ All ladders</Button>'),
      inPanel('<IconButton icon={<ChevronLeft />} label="All ladders" />'),
    ]),
    ...expectMessage(/SanitizedHtml/, [
      inPanel('<p dangerouslySetInnerHTML={{ __html: note }} />'),
    ]),
    ...expectMessage(/NewTabLink/, [inPanel('<a href={ladder.shop}>Shop</a>')]),
    ...expectMessage(/createHttpClient/, [inPanel("fetch('/api/ladders')")]),
    ...expectMessage(/NumberField/, [inPanel('<input type="number" />')]),
    ...expectMessage(/getScrollBehavior/, [inPanel("row.scrollIntoView({ behavior: 'smooth' })")]),
  ],
})

tester.run('no-top-level-calls', plugin.rules['no-top-level-calls'], {
  valid: [inFile('kit/ui/ladder.ts')('export const climb = () => start()'), inPanel('start()')],
  invalid: expectMessage(/into a function/, [inFile('kit/ui/ladder.ts')('start()')]),
})

const IMPORTS = "import { loadLadders, saveLadder } from './ladders.ts'\n"

tester.run('use-helper', plugin.rules['use-helper'], {
  valid: [
    "const KINDS = Object.keys(NAMES) as Kind[]; const none = [] as Ladder[]; const at = 'top' as const",
    '<p style={{ width: 40, color: ladder.color, background: ladder.color || "#d33" }} />',
    `${IMPORTS}const form = useForm(ladder, (typed) => saveLadder(typed)); <form onSubmit={form.submit} />`,
    `${IMPORTS}<form onSubmit={() => unsaved.trackSave(() => saveLadder(typed))} />`,
    `${IMPORTS}<form onSubmit={() => loadLadders(search)} />`,
    'useForm(ladder, save, { onSaved: onClose })',
  ].map(inPanel),
  invalid: [
    ...expectMessage(/`read: object/, [
      inPanel("const { ladders } = await request(''); show(ladders as Ladder[])"),
      inPanel("show(answer['ladder'] as Ladder)"),
      inPanel("show((await request('')) as Answer)"),
      inPanel("show(answer['ladders'] as readonly Ladder[])"),
    ]),
    ...expectMessage(/tokens\.css/, [
      inPanel("<p style={{ color: '#d33' }} />"),
      inPanel("<p style={{ color: isLate ? 'red' : undefined }} />"),
    ]),
    ...expectMessage(/form\.submit/, [
      inPanel(`${IMPORTS}<form onSubmit={() => void saveLadder(form.values)} />`),
      inPanel(
        `${IMPORTS}async function submit() { await saveLadder(name) }\n<form onSubmit={submit} />`,
      ),
    ]),
    ...expectMessage(/onSaved/, [
      inPanel('useForm(ladder, async (typed) => { await save(typed); onClose() })'),
    ]),
    ...expectMessage(/ActionError/, [inPanel('<Notice>{form.error}</Notice>')]),
    ...expectMessage(/createIdempotentClient/, [
      inPanel("request('', { headers: { 'X-Client-Request-Id': id } })"),
    ]),
    ...expectMessage(/isConflictError/, [inPanel('if (failure.status === 409) reload()')]),
    ...expectMessage(/formatDate/, [inPanel('day.toLocaleDateString()')]),
  ],
})

const CREATE_IMPORT = "import { addLadder } from './ladders.ts'\n"

tester.run('set-creates-record', plugin.rules['set-creates-record'], {
  valid: [
    `${IMPORTS}useForm(ladder, (typed) => saveLadder(typed))`,
    `${CREATE_IMPORT}useForm(ladder, (typed) => addLadder(typed), { createsRecord: !ladder.id })`,
  ].map(inPanel),
  invalid: expectMessage(/createsRecord: true/, [
    inPanel(`${CREATE_IMPORT}useForm(NEW, (typed) => addLadder(typed), { onSaved: onClose })`),
    inPanel(
      `${CREATE_IMPORT}useVersionedForm(ladder, createDraft, save)\nasync function save() { await addLadder() }`,
    ),
  ]),
})
