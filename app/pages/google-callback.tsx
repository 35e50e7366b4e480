export { GoogleCallbackPage as default } from '@/features/sign-in/oauth/OAuthCallbackPages'
