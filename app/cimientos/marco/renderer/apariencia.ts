// La hoja "Apariencia": el cielo que se ve detrás y los tamaños de la letra y de toda la aplicación.

import { pintarOpciones } from '../../piezas/renderer/campos/opciones.ts';
import { hojaDe } from '../../piezas/renderer/hojas/hoja.ts';
import { $ } from '../../piezas/renderer/nodo.ts';
import type { AjustesCielo } from '../comun/cielo.ts';
import { ajustesCielo, guardarCielo } from './cielo.ts';

const FASES = [
  { valor: 'auto', texto: 'Automático' },
  { valor: 'amanecer', texto: 'Amanecer' },
  { valor: 'dia', texto: 'Día' },
  { valor: 'atardecer', texto: 'Atardecer' },
  { valor: 'noche', texto: 'Noche' },
] as const;
const CLIMAS = [
  { valor: 'despejado', texto: 'Despejado' },
  { valor: 'nublado', texto: 'Nublado' },
  { valor: 'lluvia', texto: 'Lluvia' },
] as const;

export function pintarApariencia(): void {
  const { fase, clima } = ajustesCielo();
  const escoger = (campo: keyof AjustesCielo) => (valor: string) => {
    guardarCielo({ [campo]: valor });
    pintarApariencia();
  };
  pintarOpciones($('#cielo-fase')!, FASES, fase, escoger('fase'));
  pintarOpciones($('#cielo-clima')!, CLIMAS, clima, escoger('clima'));
  const hora = FASES.find(f => f.valor === fase && fase !== 'auto')?.texto ?? 'Según la hora';
  const tiempo = CLIMAS.find(c => c.valor === clima)?.texto ?? 'Despejado';
  $('#apariencia-estado')!.textContent = `${hora} · ${tiempo.toLowerCase()}`;
}

export function iniciarApariencia(): void {
  const hoja = hojaDe('apariencia');
  $('#apariencia-boton')!.addEventListener('click', () => {
    pintarApariencia();
    hoja.abrir();
  });
  pintarApariencia();
}
