import '@/app/pages/theme.css'
