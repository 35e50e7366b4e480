import { createRoot } from 'react-dom/client'
import '@/app/pages/theme.css'
import { KitPage } from './KitPage'

document.documentElement.classList.toggle('dark', location.search === '?dark')
createRoot(document.getElementById('root')!).render(<KitPage />)
