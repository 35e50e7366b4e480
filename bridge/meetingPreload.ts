import { contextBridge, ipcRenderer } from 'electron'
import { createBridge } from './createBridge'
import { meetingMessages } from './messageNames'

const names = { pageMessages: meetingMessages, pageRequests: {}, hostMessages: {} }
contextBridge.exposeInMainWorld('desktopBridge', createBridge(ipcRenderer, process.platform, names))
