import { contextBridge, ipcRenderer } from 'electron'
import { createBridge } from './createBridge'

contextBridge.exposeInMainWorld('desktopBridge', createBridge(ipcRenderer, process.platform))
