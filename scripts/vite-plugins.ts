import { cpSync, existsSync, mkdirSync, readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import type { Plugin } from 'vite'

/** Serves and builds another page than `index.html` under the plain address. */
export function entryPage(html: string): Plugin {
  return {
    name: 'entry-page',
    configureServer({ middlewares }) {
      if (html === 'index.html') return
      middlewares.use((request, _response, next) => {
        if (request.url === '/' || request.url?.startsWith('/?')) request.url = `/${html}`
        next()
      })
    },
    enforce: 'post',
    generateBundle(_options, bundle) {
      const page = bundle[html]
      if (page) page.fileName = 'index.html'
    },
  }
}

/** The PDF library reads its worker, fonts and character maps from beside the app. */
export function copyPdfFiles(): Plugin {
  return {
    name: 'pdf-files',
    configResolved({ root }) {
      const source = join(root, 'node_modules/pdfjs-dist')
      const { version } = JSON.parse(readFileSync(join(source, 'package.json'), 'utf8')) as {
        version: string
      }
      const target = join(root, `public/vendor/qv-document-review/pdfjs-legacy-${version}`)
      // Servers that don't know `.mjs` send it as plain text, and browsers run no such worker.
      const worker = join(target, 'pdf.worker.min.js')
      if (existsSync(worker)) return
      mkdirSync(target, { recursive: true })
      for (const folder of ['cmaps', 'standard_fonts', 'wasm', 'iccs'])
        cpSync(join(source, folder), join(target, folder), { recursive: true })
      cpSync(join(source, 'legacy/build/pdf.worker.min.mjs'), worker)
    },
  }
}

/** Their makers, in the fonts' own words: these packages name only whoever packed them. */
const FONTS = {
  'Source Serif 4':
    '© 2014 - 2021 Adobe Systems Incorporated (http://www.adobe.com/), with Reserved Font Name ‘Source’.',
  'JetBrains Mono':
    'Copyright 2020 The JetBrains Mono Project Authors (https://github.com/JetBrains/JetBrainsMono)',
}

/** They come within `jszip`, which is packed already. */
const WITHIN_JSZIP = ['immediate', 'lie', 'pako', 'setimmediate']

/**
 * Adds to the build's list of licenses what it can't see: the fonts come through style sheets, and a
 * packed package has others within.
 */
export function unseenLicenses(): Plugin {
  const licenseOf = (name: string) => {
    const folder = join('node_modules', name)
    const file = readdirSync(folder).find((entry) => /^licen[cs]e/i.test(entry))!
    return readFileSync(join(folder, file), 'utf8').trim()
  }
  return {
    name: 'unseen-licenses',
    apply: 'build',
    generateBundle: {
      order: 'post',
      handler(_options, bundle) {
        const list = bundle['assets/licenses.txt']
        if (list?.type !== 'asset') return
        const lato = licenseOf('@fontsource/lato')
        // Below the line that names their makers, all fonts have the same one.
        const terms = lato.slice(lato.indexOf('\n'))
        const texts = [
          ['Lato (OFL-1.1)', lato],
          ...Object.entries(FONTS).map(([name, makers]) => [`${name} (OFL-1.1)`, makers + terms]),
          ...WITHIN_JSZIP.map((name) => [`${name} (MIT)`, licenseOf(name)]),
        ]
        for (const [name, text] of texts) list.source += `\n## ${name}\n\n${text}\n`
      },
    },
  }
}

/** All of a panel but its registrations, and the index that names its lazy pieces. */
const PANEL_CODE = /[\\/]src[\\/]panels[\\/](?!.*[\\/](panel|dialog|index)\.ts$)/

/** Fails the build when the first page needs too much script, or any of a panel's. */
export function firstLoadLimit(limitKb: number): Plugin {
  return {
    name: 'first-load-limit',
    apply: 'build',
    enforce: 'post',
    writeBundle(_options, bundle) {
      const seen = new Set<string>()
      let bytes = 0
      const add = (file: string) => {
        const chunk = bundle[file]
        if (seen.has(file) || chunk?.type !== 'chunk') return
        seen.add(file)
        bytes += gzipSync(chunk.code).length
        const early = chunk.moduleIds.find((id) => PANEL_CODE.test(id))
        if (early) this.error(`${early} is in the first load: panels import it when they open.`)
        chunk.imports.forEach(add)
      }
      for (const [file, chunk] of Object.entries(bundle))
        if (chunk.type === 'chunk' && chunk.isEntry) add(file)
      const size = Math.round(bytes / 1024)
      if (size > limitKb)
        this.error(`The first load is ${size} KB of script; the limit is ${limitKb} KB.`)
      this.info(`first load: ${size} KB of script (limit ${limitKb} KB)`)
    },
  }
}

/**
 * Fails the build when two files import each other: which of them runs first depends on what the user
 * opens, and the other one's constants are missing then.
 */
export function noImportCircles(): Plugin {
  return {
    name: 'no-import-circles',
    apply: 'build',
    enforce: 'post',
    writeBundle(_options, bundle) {
      const importsOf = (file: string) => {
        const chunk = bundle[file]
        return chunk?.type === 'chunk' ? chunk.imports : []
      }
      for (const file of Object.keys(bundle)) {
        const reached = new Set(importsOf(file))
        for (const other of reached) importsOf(other).forEach((next) => reached.add(next))
        if (reached.has(file))
          this.error(`${file} imports itself through others: see CHUNKS in vite.config.ts.`)
      }
    },
  }
}

/** Lets a panel whose files didn't arrive be asked for again: see `preload.js`. */
export function repeatableImports(): Plugin {
  return {
    name: 'repeatable-imports',
    apply: 'build',
    enforce: 'pre',
    config: () => ({
      build: {
        modulePreload: {
          resolveDependencies: (file, files, { hostType }) =>
            hostType === 'js' ? [...new Set([file, ...files])] : files,
        },
      },
    }),
    load: {
      filter: { id: /vite\/preload-helper/ },
      handler: () => readFileSync(join(import.meta.dirname, 'preload.js'), 'utf8'),
    },
  }
}

/** Has newer Chromium compile all of a file beside the page, before anything in it is called. */
export function compiledOnLoad(name: string): Plugin {
  return {
    name: 'compiled-on-load',
    apply: 'build',
    generateBundle: {
      // The line only counts before all others, also those that Vite puts there.
      order: 'post',
      handler(_options, bundle) {
        for (const chunk of Object.values(bundle))
          if (chunk.type === 'chunk' && chunk.name === name)
            chunk.code = `//# allFunctionsCalledOnLoad\n${chunk.code}`
      },
    },
  }
}

/** Puts the phone shell on a device that a desktop browser plays, with the local service at `host`. */
export function playedDevice(host: string): Plugin {
  return {
    name: 'played-device',
    config: ({ root = process.cwd() }) => ({
      resolve: {
        alias: [
          {
            find: /^.*\/device\/native\.ts$/,
            replacement: `${root}/src/shell/device/desktop/index.ts`,
          },
        ],
      },
      define: {
        'import.meta.env.VITE_SERVICE_ORIGIN': JSON.stringify(`http://${host}`),
        'import.meta.env.VITE_REALTIME_HOST': JSON.stringify(host),
      },
    }),
  }
}
