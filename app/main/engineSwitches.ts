import { app } from 'electron'

export function setEngineSwitches(): void {
  const { commandLine } = app
  if (process.platform === 'win32') {
    // Less jank when scrolling and resizing.
    commandLine.appendSwitch('enable-gpu-rasterization')
    commandLine.appendSwitch('enable-zero-copy')
    commandLine.appendSwitch('disable-gpu-driver-bug-workarounds')
  }
  if (process.platform === 'linux' && !commandLine.hasSwitch('ozone-platform')) {
    // Wayland lets no window place itself or stay on top: the call window would be lost in a corner.
    commandLine.appendSwitch('ozone-platform', 'x11')
  }
}
