// Ningún control dibujado por el sistema.
import { conCaja, todos } from './visto.ts';

const llamado = (control: HTMLElement): string =>
  control.getAttribute('aria-label') ||
  control.getAttribute('placeholder') ||
  control.id ||
  (control as HTMLInputElement).type ||
  (control.textContent ?? '').slice(0, 40);

function falta(control: HTMLElement): string | null {
  const { appearance, resize, display } = getComputedStyle(control);
  if (control.matches('input[type="number"]')) return 'un campo de número del sistema';
  if (
    control.matches('input:is([type="checkbox"], [type="radio"], [type="range"]), select') &&
    appearance !== 'none'
  )
    return 'un control del sistema';
  if (control.matches('textarea') && resize !== 'none') return 'un texto que se estira';
  if (control.matches('summary') && display === 'list-item') return 'el triángulo del sistema';
  return null;
}

export function controles(): string[] {
  return todos('input, select, textarea, summary')
    .filter(conCaja)
    .flatMap(control => {
      const que = falta(control);
      return que ? [`${que}: ${llamado(control)}`] : [];
    });
}
