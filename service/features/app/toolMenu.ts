import type { World } from '../../world/world.ts'

/** Which tools the menu offers: everything, and of the workspaces those that the company uses. */
export default function toolMenu(world: World) {
  return world.record('/api/tool-menu/workspace', {
    sample: { effective: IN_USE, can_manage: true },
  })
}

const IN_USE: Record<string, boolean> = {
  calendar: true,
  email_inbox: true,
  jobnimbus_workspace: true,
  slack_workspace: true,
  trello_workspace: true,
  google_drive_workspace: true,
  onedrive_workspace: true,
  zoho_people_workspace: true,
}
