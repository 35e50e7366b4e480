import type { Tray as ElectronTray } from 'electron'
import { Guarded, type Plays } from './guarded'
import type { Menu } from './menu'
import type { NativeImage } from './nativeImage'
import { requireReady } from './readiness'

export class Tray extends Guarded implements Plays<ElectronTray, 'setImage' | 'setContextMenu'> {
  static current: Tray | undefined
  image: NativeImage
  tooltip = ''
  menu: Menu | undefined
  private title = ''

  constructor(image: NativeImage) {
    super()
    requireReady('Tray')
    this.image = image
    Tray.current = this
  }

  setImage(image: NativeImage): void {
    this.image = image
  }
  setToolTip(tooltip: string): void {
    this.tooltip = tooltip
  }
  setTitle(title: string): void {
    this.title = title
  }
  getTitle(): string {
    return this.title
  }
  setContextMenu(menu: Menu): void {
    this.menu = menu
  }
}
