import { Scale } from 'lucide-react'
import type { MessageAction } from '../../messages/actions/action.ts'

export const prepareSecondOpinion: MessageAction = {
  label: 'Get second opinion from other AI models',
  icon: <Scale className="qv-second-opinion-icon" />,
  run({ message, chat, host, question }) {
    const { id, storedId, content, servedByModel, toolMeta } = message
    host.showDialog({
      name: 'second_opinion',
      messageId: String(storedId ?? id),
      question: question() ?? '',
      answer: content,
      originalModel: servedByModel || toolMeta?.served_by_model || chat.model.getSelected(),
      threadId: chat.getState().threadId,
    })
  },
}
