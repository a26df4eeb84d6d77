/*
 * Supplies the texts and picture that introduce the project list, as plain data without logic.
 * `ProjectsPanel` shows the hint in its subheader in both modes, but uses the welcome only as the
 * empty state of the list with all projects; “My Projects” has a text of its own.
 */
import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './project-manager-hero.png'

export const HINT: HintContent = {
  tool: 'project-manager',
  what: 'Your projects, with their people, dates, files, and notes.',
  how: 'Open a project to see where it stands. Start conversations there so Quorvin has the right context.',
  ask: '“Which projects are due this month, and what’s left to do?”',
}

export const WELCOME: WelcomeContent = {
  tool: 'projects_team',
  picture,
  label: 'Project Manager · Teams',
  title: 'Everyone on the same page',
  description:
    'Create a project for each job and add the people working on it. They can find files, dates, and notes without having to ask you.',
  steps: [
    ['Create a project', 'Name it and choose the customer.'],
    ['Add your team', 'Staff and clients see only their own projects.'],
    ['Share what matters', 'Files, designs, and notes from your conversations.'],
  ],
  note: 'Administrators create projects and choose who works on them.',
}
