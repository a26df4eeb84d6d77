import { cpSync, existsSync, mkdirSync, readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import type { Plugin } from 'vite'

/**
 * Makes another page than `index.html` the start page, on the development server and in the build.
 */
export function setEntryPage(html: string): Plugin {
  return {
    name: 'set-entry-page',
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

/** The PDF library loads its worker, fonts and character maps from a folder next to the app. */
export function copyPdfFiles(): Plugin {
  return {
    name: 'pdf-files',
    configResolved({ root }) {
      const source = join(root, 'node_modules/pdfjs-dist')
      const { version } = JSON.parse(readFileSync(join(source, 'package.json'), 'utf8')) as {
        version: string
      }
      const target = join(root, `public/vendor/qv-document-review/pdfjs-legacy-${version}`)
      // Renamed from `.mjs`: servers that don't know that extension send the worker as plain text,
      // and browsers don't run it.
      const worker = join(target, 'pdf.worker.min.js')
      if (existsSync(worker)) return
      mkdirSync(target, { recursive: true })
      for (const folder of ['cmaps', 'standard_fonts', 'wasm', 'iccs'])
        cpSync(join(source, folder), join(target, folder), { recursive: true })
      cpSync(join(source, 'legacy/build/pdf.worker.min.mjs'), worker)
    },
  }
}

/** Copyright notices from the fonts. The licenses in their packages name only the packager. */
const FONTS = {
  'Source Serif 4':
    '© 2014 - 2021 Adobe Systems Incorporated (http://www.adobe.com/), with Reserved Font Name ‘Source’.',
  'JetBrains Mono':
    'Copyright 2020 The JetBrains Mono Project Authors (https://github.com/JetBrains/JetBrainsMono)',
}

/** Packages that are bundled inside `jszip`. */
const JSZIP_PACKAGES = ['immediate', 'lie', 'pako', 'setimmediate']

/**
 * Adds licenses that the build can't detect: fonts are loaded by style sheets, and `jszip` contains
 * other packages.
 */
export function addMissingLicenses(): Plugin {
  const readLicense = (name: string) => {
    const folder = join('node_modules', name)
    const file = readdirSync(folder).find((entry) => /^licen[cs]e/i.test(entry))!
    return readFileSync(join(folder, file), 'utf8').trim()
  }
  return {
    name: 'add-missing-licenses',
    apply: 'build',
    generateBundle: {
      order: 'post',
      handler(_options, bundle) {
        const list = bundle['assets/licenses.txt']
        if (list?.type !== 'asset') return
        const lato = readLicense('@fontsource/lato')
        // Apart from the copyright notice in the first line, the license is the same for all fonts.
        const sharedTerms = lato.slice(lato.indexOf('\n'))
        const texts = [
          ['Lato (OFL-1.1)', lato],
          ...Object.entries(FONTS).map(([name, copyright]) => [
            `${name} (OFL-1.1)`,
            copyright + sharedTerms,
          ]),
          ...JSZIP_PACKAGES.map((name) => [`${name} (MIT)`, readLicense(name)]),
        ]
        for (const [name, text] of texts) list.source += `\n## ${name}\n\n${text}\n`
      },
    },
  }
}

/** Matches the code of panels, except for registrations and the index files of lazy parts. */
const PANEL_CODE = /[\\/]src[\\/]panels[\\/](?!.*[\\/](panel|dialog|index)\.ts$)/

/** Fails the build if the first page loads too much script, or any code of a panel. */
export function limitFirstLoad(limitKb: number): Plugin {
  return {
    name: 'limit-first-load',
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
        const panelModule = chunk.moduleIds.find((id) => PANEL_CODE.test(id))
        if (panelModule)
          this.error(
            `${panelModule} is part of the first page load. Import panel code only when the panel opens.`,
          )
        chunk.imports.forEach(add)
      }
      for (const [file, chunk] of Object.entries(bundle))
        if (chunk.type === 'chunk' && chunk.isEntry) add(file)
      const size = Math.round(bytes / 1024)
      if (size > limitKb)
        this.error(`The first page loads ${size} KB of script. The limit is ${limitKb} KB.`)
      this.info(`first load: ${size} KB of script (limit ${limitKb} KB)`)
    },
  }
}

/**
 * Fails the build if two files import each other. Which one runs first then depends on what the
 * user opens, and constants of the other one may still be undefined.
 */
export function noImportCycles(): Plugin {
  return {
    name: 'no-import-cycles',
    apply: 'build',
    enforce: 'post',
    writeBundle(_options, bundle) {
      const getImports = (file: string) => {
        const chunk = bundle[file]
        return chunk?.type === 'chunk' ? chunk.imports : []
      }
      for (const file of Object.keys(bundle)) {
        const reached = new Set(getImports(file))
        for (const other of reached) getImports(other).forEach((next) => reached.add(next))
        if (reached.has(file))
          this.error(`${file} imports itself through other files. See CHUNKS in vite.config.ts.`)
      }
    },
  }
}

/**
 * Makes it possible to retry the import of a panel whose files failed to load: see `preload.js`.
 */
export function retryableImports(): Plugin {
  return {
    name: 'retryable-imports',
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

/**
 * Lets newer versions of Chromium compile a whole file in the background, before any of its
 * functions are called.
 */
export function compileOnLoad(name: string): Plugin {
  return {
    name: 'compile-on-load',
    apply: 'build',
    generateBundle: {
      // Runs last, because the comment has to be the first line, even before what Vite adds.
      order: 'post',
      handler(_options, bundle) {
        for (const chunk of Object.values(bundle))
          if (chunk.type === 'chunk' && chunk.name === name)
            chunk.code = `//# allFunctionsCalledOnLoad\n${chunk.code}`
      },
    },
  }
}

/** Runs the phone shell on a simulated device in a desktop browser. `host` is the service. */
export function simulateDevice(host: string): Plugin {
  return {
    name: 'simulate-device',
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
