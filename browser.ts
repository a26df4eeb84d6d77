import { execFileSync } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { brotliDecompressSync } from 'node:zlib'

/** `ENGINE=firefox` and `ENGINE=webkit` run the tests in Playwright's other browsers. */
export const engine = (process.env['ENGINE'] ?? 'chromium') as 'chromium' | 'firefox' | 'webkit'

/**
 * Launch options for the tests' browser. On Linux, it is a headless Chromium from an npm package,
 * which needs no system libraries. On other systems and for other engines, it is Playwright's own
 * browser. `CHROMIUM` sets the path of a different one.
 */
export function getBrowserOptions() {
  if (engine !== 'chromium') return {}
  const path = process.env['CHROMIUM']
  if (path) return { executablePath: path }
  if (process.platform !== 'linux' || process.arch !== 'x64') return {}
  const folder = unpackBrowser()
  return {
    executablePath: join(folder, 'chromium'),
    env: {
      ...(process.env as Record<string, string>),
      LD_LIBRARY_PATH: join(folder, 'lib'),
      FONTCONFIG_FILE: join(folder, 'fonts.conf'),
      // Chromium sets these variables at startup while other threads read the environment, which
      // occasionally crashed it. If they are already set, this can't happen.
      DBUS_SESSION_BUS_ADDRESS: 'disabled:',
      FC_FONTATIONS: '1',
    },
  }
}

function unpackBrowser(): string {
  const source = join(import.meta.dirname, 'node_modules/@sparticuz/chromium')
  const { version } = JSON.parse(readFileSync(join(source, 'package.json'), 'utf8')) as {
    version: string
  }
  const folder = join(import.meta.dirname, 'node_modules/.cache', `chromium-${version}`)
  if (existsSync(folder)) return folder
  const temporaryFolder = `${folder}.${process.pid}`
  mkdirSync(temporaryFolder, { recursive: true })
  const inflate = (name: string) => brotliDecompressSync(readFileSync(join(source, 'bin', name)))
  writeFileSync(join(temporaryFolder, 'chromium'), inflate('chromium.br'), { mode: 0o755 })
  for (const name of ['al2023.tar.br', 'swiftshader.tar.br', 'fonts.tar.br'])
    execFileSync('tar', ['xf', '-', '--no-same-owner', '-C', temporaryFolder], {
      input: inflate(name),
    })
  const fonts = `<dir>${folder}/fonts</dir><cachedir>${folder}/fonts-cache</cachedir>`
  writeFileSync(join(temporaryFolder, 'fonts.conf'), `<fontconfig>${fonts}</fontconfig>`)
  try {
    renameSync(temporaryFolder, folder)
  } catch (error) {
    // Another process may have unpacked the browser first.
    if (!existsSync(folder)) throw error
    rmSync(temporaryFolder, { recursive: true })
  }
  return folder
}
