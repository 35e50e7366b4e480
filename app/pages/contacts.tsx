export { ContactsPage as default } from '@/features/contacts/page/ContactsPage'
