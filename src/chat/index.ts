export { Conversation } from './Conversation.tsx'
export type { ChatStore } from './engine/contract.ts'
export { createChatEngine } from './engine/createChatEngine.ts'
export { attachmentPorts } from './engine/drafts/ports.ts'
export { createModelPreference } from './engine/modelPreference.ts'
export { fetchFileMetadataBatch } from './engine/fileMetadata.ts'
export type {
  ChatProject,
  ChatThread,
  ThreadSearchResult,
  SplitViewContent,
  UploadStatus,
} from './engine/records.ts'
export { createFollowups } from './tools/followups/createFollowups.ts'
export { resolveDefaultModel } from './tools/models/defaultModel.ts'
export { ModelChoice } from './tools/models/ModelChoice.tsx'
export { NotificationsBell } from './tools/notifications/NotificationsBell.tsx'
export { createVoice, type VoiceStore } from './voice/engine/createVoice.ts'
export { browserDevice } from './voice/device/browserDevice.ts'
export { ThreadActionsMenu } from './tools/thread-actions/ThreadActionsMenu.tsx'
export { VoiceSurfaces } from './voice/surfaces/VoiceSurfaces.tsx'
export { ChatProvider, useChat } from './useChat.tsx'
