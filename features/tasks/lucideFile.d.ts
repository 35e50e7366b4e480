declare module 'lucide-react/dist/cjs/lucide-react.js' {
  export * from 'lucide-react'
}
