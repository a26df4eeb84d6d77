/*
 * Answers chat messages about connected services and accounts, and renames an account on request.
 * Each pattern captures the words that name the service or account, and `answer` looks them up in
 * the current state of `integrations`. Where nothing suitable is found, the first three skills
 * return null, while renaming asks which account is meant.
 */
import { createOpenPanelEvent } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import { containsWords } from '../../assistant/words.ts'
import integrations from './integrations.ts'
import { ABILITIES } from './sample.ts'

const skills: Skill[] = [
  {
    example: 'Is Slack working?',
    pattern: /^is (?:our |my |the )?(.+?) (?:working|connected|online)$/i,
    answer(turn, serviceName = '') {
      const { getAllServices, isConnected } = turn.world.use(integrations)
      const service = getAllServices().find(({ name }) => containsWords(name, serviceName))
      if (!service) return null
      // A saved error is more specific than the general sentence. For Jira the answer starts “Jira
      // needs to be reconnected.”, for Stripe “Stripe isn’t connected.”
      const { key, name, connection_error: error } = service
      return {
        text: isConnected(key)
          ? `${name} is connected and was working when last checked.`
          : `${error ?? `${name} isn’t connected.`} You can fix that in Integrations.`,
        events: [createOpenPanelEvent(turn, 'integrations')],
      }
    },
  },
  {
    pattern: /^sync (?:our|my|the) hours from (.+)$/i,
    answer(turn, serviceName = '') {
      const { getAllServices, isConnected } = turn.world.use(integrations)
      const service = getAllServices().find(({ name }) => containsWords(name, serviceName))
      // This skill only explains why hours can't be synced, so it has no answer for a connected
      // service.
      if (!service || isConnected(service.key)) return null
      return {
        text: `${service.connection_error ?? `${service.name} isn’t connected.`} I can’t sync its hours until you fix that in Integrations.`,
        events: [createOpenPanelEvent(turn, 'integrations')],
      }
    },
  },
  {
    example: 'What are you allowed to do in Office?',
    pattern: /^what are you allowed to do in (.+)$/i,
    answer({ world }, serviceName = '') {
      const { mailboxes, getAllServices } = world.use(integrations)
      // Accounts are searched before services, so a user's own label wins over a service with a
      // matching name.
      const mailbox = mailboxes.all().find(({ label }) => containsWords(label, serviceName))
      if (mailbox) {
        const { label, can_write, capabilities } = mailbox
        const writes = can_write ? 'make changes when you approve them' : 'can’t make any changes'
        return {
          text: `In “${label}” I can read your ${capabilities.join(' and ')}, and ${writes}.`,
        }
      }
      const service = getAllServices().find(({ name }) => containsWords(name, serviceName))
      // A service without listed abilities, such as Stripe, gives an empty list and so no answer.
      const abilities = Object.values(ABILITIES[service?.key ?? ''] ?? {})
      if (!service || abilities.length === 0) return null
      return { text: `In ${service.name}:\n\n${abilities.map((it) => `- ${it}`).join('\n')}` }
    },
  },
  {
    example: 'Call my account Office Front desk from now on',
    pattern: /^call my account (.+?) from now on$/i,
    answer({ world }, words = '') {
      const { mailboxes } = world.use(integrations)
      // The space after the label makes sure that whole words match: “Officer Desk” doesn't select
      // “Office”.
      const mailbox = mailboxes
        .all()
        .find(({ label }) => words.toLowerCase().startsWith(`${label.toLowerCase()} `))
      if (!mailbox)
        return {
          text: `Which account do you mean? You have ${mailboxes
            .all()
            .map(({ label }) => `“${label}”`)
            .join(', ')}.`,
        }
      // For “Office Front desk”, this skips the 6 letters of “Office” and the space, which leaves
      // “Front desk”.
      const label = words.slice(mailbox.label.length + 1)
      mailboxes.change(mailbox.id, { label })
      return { text: `“${mailbox.label}” is now called “${label}”.` }
    },
  },
]
export default skills
