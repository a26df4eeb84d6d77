/*
 * Runs each rule of the lint plugin over short code snippets, some that must pass and some that
 * must be reported. The rules judge a file by its path below `src`, so `at` binds a snippet to the
 * path it pretends to have, and `wrong` ties a group of snippets to the message they must cause.
 * Snippets are plain data until `tester.run` hands them to the rule.
 */
import { join } from 'node:path'
import { RuleTester } from 'oxlint/plugins-dev'
import { describe, it } from 'vitest'
import plugin from './borders.js'

// The tester registers its cases through these two hooks, so they have to be set before the first
// `run`. They turn the snippets into Vitest tests.
RuleTester.describe = describe
RuleTester.it = it
const tester = new RuleTester()

/**
 * Takes the path first and the code second, so that a path can be reused for many snippets. The
 * path starts at the working directory because the rules strip exactly that and `src` from it.
 */
const at = (file) => (code) => ({ code, filename: join(process.cwd(), 'src', file) })
/**
 * A panel is a feature, which `harmless` and `by-hand` need: for shared code such as `kit` they
 * check nothing.
 */
const inPanel = at('panels/ladders/LaddersPanel.tsx')
/**
 * One entry in `errors` means that a snippet must be reported exactly once. The pattern matches a
 * fragment, so the rest of a message can be reworded freely.
 */
const wrong = (says, cases) => cases.map((each) => ({ ...each, errors: [{ message: says }] }))

// Only `app` may import a feature's `panel.ts`; other features have to use its index. The
// `kit/data` case breaks the order within `kit`, where `ui` stands above `data`.
tester.run('borders', plugin.rules.borders, {
  valid: [
    inPanel("import { List } from '../../kit/ui/index.ts'"),
    inPanel("import { openPlan } from '../plans/index.ts'"),
    at('app/layout/panels.ts')("import { ladders } from '../../panels/ladders/panel.ts'"),
  ],
  invalid: [
    ...wrong(/may not import/, [
      inPanel("import { app } from '../../app/state/app.ts'"),
      at('kit/ui/Ladder.tsx')("export * from '../../panels/ladders/ladders.ts'"),
      at('kit/data/useLadder.ts')("import { List } from '../ui/index.ts'"),
    ]),
    ...wrong(/through its index/, [inPanel("import { readPlan } from '../plans/plans.ts'")]),
  ],
})

// An expression as a child or spread props may supply a name, so these buttons pass, while a child
// of mere whitespace counts as none. “Back to top” scrolls and “Previous” pages, so neither has to
// be marked as a way back.
tester.run('harmless', plugin.rules.harmless, {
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
    ...wrong(/IconButton/, [
      inPanel('<Button icon="delete" onClick={remove} />'),
      inPanel('<button className="qv-ladder">\n</button>'),
    ]),
    ...wrong(/data-qv-way-back/, [
      inPanel('<Button onClick={leave}>\n  Back to ladders\n</Button>'),
      inPanel("<button>{isOpen ? 'Back' : 'Cancel'}</button>"),
      inPanel('<Button>‹ All ladders</Button>'),
      inPanel('<IconButton icon={<ChevronLeft />} label="All ladders" />'),
    ]),
    ...wrong(/Markup/, [inPanel('<p dangerouslySetInnerHTML={{ __html: note }} />')]),
    ...wrong(/OutsideLink/, [inPanel('<a href={ladder.shop}>Shop</a>')]),
    ...wrong(/createClient/, [inPanel("fetch('/api/ladders')")]),
    ...wrong(/NumberField/, [inPanel('<input type="number" />')]),
    ...wrong(/scrollMotion/, [inPanel("row.scrollIntoView({ behavior: 'smooth' })")]),
  ],
})

// The same call is fine inside a function, and fine at the top level of a panel, since the rule
// covers only `kit` and `lib`.
tester.run('asleep', plugin.rules.asleep, {
  valid: [at('kit/ui/ladder.ts')('export const climb = () => start()'), inPanel('start()')],
  invalid: wrong(/let a function do it/, [at('kit/ui/ladder.ts')('start()')]),
})

/**
 * `by-hand` recognizes `saveLadder` as a sender by its prefix, but not `loadLadders`. `adds`
 * ignores both, since saving need not create anything.
 */
const REQUESTS = "import { loadLadders, saveLadder } from './ladders.ts'\n"

// Casts of calls, literals and empty arrays pass, because they aren't taken for answers from the
// service. The `submit` function must stand before the form that uses it: this rule looks handlers
// up as soon as it meets `onSubmit`.
tester.run('by-hand', plugin.rules['by-hand'], {
  valid: [
    "const KINDS = Object.keys(NAMES) as Kind[]; const none = [] as Ladder[]; const at = 'top' as const",
    '<p style={{ width: 40, color: ladder.colour, background: ladder.colour || "#d33" }} />',
    `${REQUESTS}const form = useForm(ladder, (typed) => saveLadder(typed)); <form onSubmit={form.submit} />`,
    `${REQUESTS}<form onSubmit={() => unsaved.save(() => saveLadder(typed))} />`,
    `${REQUESTS}<form onSubmit={() => loadLadders(search)} />`,
    'useForm(ladder, save, { onSaved: onClose })',
  ].map(inPanel),
  invalid: [
    ...wrong(/`read: record/, [
      inPanel("const { ladders } = await request(''); show(ladders as Ladder[])"),
      inPanel("show(answer['ladder'] as Ladder)"),
      inPanel("show((await request('')) as Answer)"),
      inPanel("show(answer['ladders'] as readonly Ladder[])"),
    ]),
    ...wrong(/tokens\.css/, [
      inPanel("<p style={{ color: '#d33' }} />"),
      inPanel("<p style={{ color: isLate ? 'red' : undefined }} />"),
    ]),
    ...wrong(/form\.submit/, [
      inPanel(`${REQUESTS}<form onSubmit={() => void saveLadder(form.values)} />`),
      inPanel(
        `${REQUESTS}async function submit() { await saveLadder(name) }\n<form onSubmit={submit} />`,
      ),
    ]),
    ...wrong(/onSaved/, [
      inPanel('useForm(ladder, async (typed) => { await save(typed); onClose() })'),
    ]),
    ...wrong(/Refusal/, [inPanel('<Notice>{form.error}</Notice>')]),
    ...wrong(/createOnce/, [inPanel("request('', { headers: { 'X-Client-Request-Id': id } })")]),
    ...wrong(/isConflict/, [inPanel('if (failure.status === 409) reload()')]),
    ...wrong(/formatDay/, [inPanel('day.toLocaleDateString()')]),
  ],
})

/**
 * The prefix `add` makes this import count as one that creates a record.
 */
const MAKES = "import { addLadder } from './ladders.ts'\n"

// Any value of `createsRecord` will do, as the rule only asks whether the option is there. In the
// last snippet, `save` is the third argument and declared after the form, which works because the
// rule waits for the end of the program.
tester.run('adds', plugin.rules.adds, {
  valid: [
    `${REQUESTS}useForm(ladder, (typed) => saveLadder(typed))`,
    `${MAKES}useForm(ladder, (typed) => addLadder(typed), { createsRecord: !ladder.id })`,
  ].map(inPanel),
  invalid: wrong(/createsRecord: true/, [
    inPanel(`${MAKES}useForm(NEW, (typed) => addLadder(typed), { onSaved: onClose })`),
    inPanel(
      `${MAKES}useVersionedForm(ladder, draftOf, save)\nasync function save() { await addLadder() }`,
    ),
  ]),
})
