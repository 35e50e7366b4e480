export { EmailOAuthCallbackPage as default } from '@/features/email/settings/EmailOAuthCallbackPage'
