// Cómo se escriben los atajos de teclado en cada sistema.

export const atajo = (sistema: 'mac' | 'win', tecla: string): string =>
  sistema === 'win' ? `Ctrl+${tecla}` : `⌘${tecla}`;
