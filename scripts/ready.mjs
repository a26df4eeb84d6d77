// Installs what the scripts of package.json need when it is missing or outdated.
import { execSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'

if (Number.parseInt(process.versions.node) < 20) {
  console.error(`Node 20 or newer is needed; this is ${process.versions.node}.`)
  process.exit(1)
}

const lock = readFileSync('package-lock.json', 'utf8')
const seen = 'node_modules/.installed-lock.json'
if (!existsSync(seen) || readFileSync(seen, 'utf8') !== lock) {
  console.log('Installing what the app needs. This takes a minute, once.')
  execSync('npm ci', { stdio: 'inherit' })
  writeFileSync(seen, lock)
}

// On Linux the tests' browser comes as a package; elsewhere Playwright brings its own.
const packaged = process.platform === 'linux' && process.arch === 'x64'
if (process.argv.includes('--browser') && !packaged && !process.env.CHROMIUM)
  execSync('npx playwright install chromium', { stdio: 'inherit' })
