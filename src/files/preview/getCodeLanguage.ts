/**
 * File extensions of the languages that can be highlighted, if they differ from the language's
 * name.
 */
const EXTENSIONS = {
  javascript: 'js jsx',
  typescript: 'ts tsx',
  python: 'py',
  ruby: 'rb',
  rust: 'rs',
  kotlin: 'kt',
  c: 'c h',
  cpp: 'cpp hpp',
  csharp: 'cs',
  bash: 'sh bash zsh env',
  yaml: 'yml yaml',
  markdown: 'md markdown',
  xml: 'html htm vue svelte xml',
  julia: 'jl',
}
const SAME_NAME_LANGUAGES =
  'go php java swift scala sql toml ini css scss sass less lua r dart json'.split(' ')

const LANGUAGES = new Map([
  ...SAME_NAME_LANGUAGES.map((name) => [name, name] as const),
  ...Object.entries(EXTENSIONS).flatMap(([language, extensions]) =>
    extensions.split(' ').map((extension) => [extension, language] as const),
  ),
])

/** Returns the programming language for highlighting the code in a file with this name. */
export const getCodeLanguage = (fileName: string): string =>
  LANGUAGES.get(fileName.slice(fileName.lastIndexOf('.') + 1).toLowerCase()) ?? 'plaintext'
