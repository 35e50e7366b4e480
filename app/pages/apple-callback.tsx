export { AppleCallbackPage as default } from '@/features/sign-in/oauth/OAuthCallbackPages'
