// «Este celular»: de quién es, sus avisos, cómo se ve y cómo se quita.

import { $, boton, con, nodo } from '../../app/cimientos/piezas/renderer/nodo.ts';
import { fechaCorta } from '../../app/cimientos/texto/comun/fecha.ts';
import AVISO from '../../app/soporte/ayuda/comun/aviso_corto.json';
import { version } from '../../package.json';
import type { EstadoDeAvisos } from '../copia/registros.ts';
import {
  type Apariencia,
  apariencia,
  comoSeVe,
  guardarApariencia,
  NOMBRES,
} from '../marco/cielo.ts';
import { mostrar } from '../marco/pantallas.ts';
import { decir } from '../marco/piezas.ts';
import { olvidarLoLeido } from './bloqueo.ts';
import { inicio } from './inicio.ts';
import { elOrigen, memoria } from './memoria.ts';

const SE_PIERDE =
  'Algo que contaste no ha llegado a su compu, y aquí se borraría: míralo antes en “Decisiones”.';

export function pintarEstadoAvisos(estado: EstadoDeAvisos): void {
  const prendidos = estado === 'prendidos';
  $('#avisos')!.hidden = estado === 'no_hay';
  const interruptor = $<HTMLButtonElement>('#avisos-interruptor')!;
  interruptor.ariaChecked = String(prendidos);
  interruptor.disabled = estado === 'instalar';
  $('#avisos-estado')!.textContent = prendidos ? 'Prendidos' : 'Apagados';
  $('#avisos-estado')!.classList.toggle('ok', prendidos);
  $('#avisos-instalar')!.hidden = estado !== 'instalar';
}

async function traerAvisos(): Promise<void> {
  pintarEstadoAvisos(await elOrigen().avisos());
}

async function cambiarAvisos(): Promise<void> {
  const interruptor = $<HTMLButtonElement>('#avisos-interruptor')!;
  interruptor.disabled = true;
  decir($('#avisos-mensaje')!, '');
  const dicho = await elOrigen().cambiarAvisos(interruptor.ariaChecked !== 'true');
  if ('error' in dicho) decir($('#avisos-mensaje')!, dicho.error, 'error');
  interruptor.disabled = false;
  await traerAvisos();
}

function pintarQuien(): void {
  const { alta, aparato, despacho, persona } = elOrigen().yo;
  const desde = fechaCorta(alta);
  $('#celular-quien')!.replaceChildren(
    nodo('strong', 'cifra', persona.nombre),
    nodo('p', 'nota', despacho),
    nodo('p', 'nota', `${aparato || 'Este celular'}${desde && `, emparejado el ${desde}`}`),
  );
}

export function verCelular(): void {
  pintarQuien();
  $('#apariencia-estado')!.textContent = comoSeVe();
  $('#quitar-seguro')!.hidden = true;
  $('#quitar')!.hidden = false;
  decir($('#avisos-mensaje')!, '');
  mostrar('celular');
  void traerAvisos().catch(() => pintarEstadoAvisos('no_hay'));
}

function opciones<K extends keyof Apariencia>(id: string, cual: K): void {
  const caja = $(`#${id}`)!;
  const nombres = Object.entries(NOMBRES[cual]) as [Apariencia[K], string][];
  const marcar = () => {
    for (const una of caja.querySelectorAll<HTMLElement>('button'))
      una.ariaChecked = String(una.dataset.valor === apariencia()[cual]);
  };
  caja.replaceChildren(
    ...nombres.map(([valor, texto]) => {
      const una = boton('opcion', texto, () => {
        guardarApariencia({ [cual]: valor });
        marcar();
      });
      una.role = 'radio';
      una.dataset.valor = valor;
      return una;
    }),
  );
  marcar();
}

export function verApariencia(): void {
  opciones('cielo-fase', 'fase');
  opciones('cielo-clima', 'clima');
  opciones('letra-tamano', 'letra');
  mostrar('apariencia');
}

async function quitar(): Promise<void> {
  const boton = $<HTMLButtonElement>('#quitar-si')!;
  boton.disabled = true;
  const dicho = await elOrigen()
    .quitar()
    .finally(() => {
      boton.disabled = false;
    });
  if ('error' in dicho) return decir($('#quitar-mensaje')!, dicho.error, 'error');
  olvidarLoLeido();
  inicio('Listo: este celular ya no tiene acceso, y aquí no quedó nada guardado.');
}

export function prepararEsteCelular(): void {
  const preguntar = (si: boolean) => () => {
    const sinLlegar = memoria.mias?.decisiones.some(una => una.conteo && una.estado === 'no_salio');
    decir($('#quitar-mensaje')!, sinLlegar ? SE_PIERDE : '', 'error');
    $('#quitar-seguro')!.hidden = !si;
    $('#quitar')!.hidden = si;
    if (si) $('#quitar-seguro')!.scrollIntoView({ block: 'nearest' });
  };
  $('#avisos-interruptor')!.addEventListener('click', () => void cambiarAvisos());
  $('#apariencia-boton')!.addEventListener('click', verApariencia);
  $('#quitar')!.addEventListener('click', preguntar(true));
  $('#quitar-no')!.addEventListener('click', preguntar(false));
  $('#quitar-si')!.addEventListener('click', () => void quitar());
  $('#version')!.textContent = `Varemo ${version}`;
  for (const id of ['aviso-completo', 'aviso-liga'])
    $<HTMLAnchorElement>(`#${id}`)!.href = AVISO.completo;
  con($('#aviso-corto')!, AVISO.texto);
}
