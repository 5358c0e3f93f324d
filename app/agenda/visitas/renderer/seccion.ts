// «Visitas»: qué meses cubre cada una, los papeles que van sólo en ella, y abrir la final cuando empieza.

import { paraDecirDespues } from '../../../asistente/chat/renderer/mensajes/despues.ts';
import { juntarEn } from '../../../asistente/chat/renderer/pedidos/juntas.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { noLeToca } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import {
  alDejarDeVer,
  type Pintor,
  verYa,
  visor,
} from '../../../cimientos/panel/renderer/visor.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import { apagar } from '../../../cimientos/piezas/renderer/botones/apagar.ts';
import { enEspera } from '../../../cimientos/piezas/renderer/botones/espera.ts';
import {
  ponerOculto,
  ponerTexto,
  renglonTitulo,
} from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  ponerCuenta,
  ponerTextoCortable,
  verMas,
} from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { diaEnLetra, hoyIso } from '../../../cimientos/texto/comun/fecha.ts';
import { botonDecidirVisitas } from '../../fechas/renderer/salidas.ts';
import type { FilaDeVisita } from '../comun/ver.ts';
import { botonFijar, notaDeLoQueFija, ponerFijar, porDecidir } from './a_distancia.ts';

const CHIPS = {
  abierta: { texto: 'En curso', tono: 'azul' },
  despues: { texto: 'Después', tono: '' },
  terminada: { texto: 'Terminada', tono: 'ok' },
  sin_abrir: { texto: 'No se abrió', tono: 'warn' },
  propuesta: { texto: 'Recomendada', tono: 'warn' },
} as const;
const QUIEN = 'varemo-quien';
const RECOMENDADO =
  'El asistente recomendó el periodo de la auditoría: sus visitas y qué papeles van en cada una.';

function papelesDe({ clave, papeles }: FilaDeVisita): HTMLElement | null {
  if (papeles.length === 0) return null;
  const cuantos =
    papeles.length === 1
      ? 'Un papel va sólo en esta visita:'
      : `${papeles.length} papeles van sólo en esta visita:`;
  const lista = con(nodo('ul'), ...papeles.map(uno => nodo('li', 'tal-cual', uno)));
  const caja = con(nodo('div', 'visita-papeles'), nodo('p', 'nota', cuantos), lista);
  verMas(lista, `visita-${clave}`);
  return caja;
}

/** Ya se hacen sus papeles, pero nadie ha ido: se dice como en el calendario. */
const chipDe = ({ estado, fecha }: FilaDeVisita) =>
  estado === 'abierta' && fecha && fecha > hoyIso()
    ? { texto: `Empieza el ${diaEnLetra(fecha)}`, tono: 'azul' as const }
    : CHIPS[estado];

const fila = (visita: FilaDeVisita): HTMLElement =>
  con(
    nodo('div', 'fila-lista fila-visita'),
    renglonTitulo(nodo('span', 'nombre-papel', visita.nombre), pastillas([chipDe(visita)])),
    nodo('p', 'nota-papel', `${[visita.periodo, visita.corte].filter(Boolean).join('. ')}.`),
    papelesDe(visita),
  );

let preguntando = false;

function mostrarForma(si: boolean, puede = true): void {
  preguntando = si;
  ponerOculto($('#visita-forma')!, !si);
  ponerOculto($('#abrir-final')!, si || !puede);
}

export const pintores: readonly Pintor[] = [
  {
    // Las fechas cambian con el día.
    de: ['visitas', 'equipo', 'correcciones', 'fechas', 'pedidoAlCliente'],
    pintar({ visitas }) {
      const lista = visitas?.lista ?? [];
      const falta = porDecidir().asi_periodo !== null;
      const enCurso = lista.some(({ estado }) => estado === 'abierta');
      const tono = falta ? 'warn' : enCurso ? 'azul' : '';
      ponerCuenta($('#cuenta-visitas'), lista.length || 1, tono);
      pintarSeccion('#lista-visitas', visitas !== null, () => {
        if (!visitas) return false;
        const { texto, general, puedeAbrirFinal, cuando } = visitas;
        ponerOculto($('#aviso-visita-texto')!, !falta);
        // Viendo una copia se fija aquí mismo, no en su chat; a quien no le toca, se le dice a quién.
        const deOtro = noLeToca('visitas');
        const loDeOtro = deOtro && `${RECOMENDADO} ${deOtro.estado}`;
        ponerTexto($('#aviso-visita-texto')!, soloVer ? RECOMENDADO : (loDeOtro ?? texto));
        const porFijar = soloVer && falta;
        const dice = porFijar ? notaDeLoQueFija('asi_periodo', cuando) : general;
        ponerOculto($('#aviso-visita-nota')!, !dice);
        ponerTextoCortable($('#aviso-visita-nota'), dice ?? '');
        if (porFijar) ponerFijar('asi_periodo', cuando);
        else ponerOculto($('#visita-fijar')!, true);
        ponerFilas($('#visita-decidir')!, falta && !soloVer ? ['decidir'] : [], {
          clave: String,
          fila: botonDecidirVisitas,
          con: deOtro,
        });
        const abrir = puedeAbrirFinal && !soloVer;
        mostrarForma(preguntando && abrir, abrir);
        apagar($('#abrir-final')!, deOtro);
        const clave = (una: FilaDeVisita) => una.clave;
        return ponerFilas($('#visitas-filas')!, lista, { clave, fila, con: hoyIso() });
      });
    },
  },
];

function decir(error: string): void {
  ponerTexto($('#visita-mensaje')!, error);
  ponerOculto($('#visita-mensaje')!, !error);
}

async function abrirFinal(): Promise<void> {
  const caja = $<HTMLInputElement>('#visita-quien')!;
  const quien = (almacen.getItem(QUIEN) || caja.value).trim();
  if (!quien) {
    ponerOculto(caja, false);
    decir('Escribe tu nombre: queda quién la abrió.');
    caja.focus();
    return;
  }
  const boton = $<HTMLButtonElement>('#visita-si')!;
  const siYaSeFue = paraDecirDespues();
  const yaContesto = enEspera(boton);
  const noSePudo = { error: 'No se pudo abrir; intenta otra vez.' };
  const trabajo = laQueSeVe();
  const respuesta = await varemo.abrirVisitaFinal({ quien }, trabajo).catch(() => noSePudo);
  yaContesto();
  const seVe = visor?.trabajo === trabajo;
  if ('error' in respuesta)
    return seVe
      ? decir(respuesta.error)
      : siYaSeFue(`La visita final no se abrió. ${respuesta.error}`);
  almacen.setItem(QUIEN, quien);
  verYa(trabajo, 'visitas', visitas => ({ ...visitas, puedeAbrirFinal: false }));
  const { mensaje } = respuesta;
  juntarEn(trabajo, {
    // Cada año tiene la suya, y la plática es una.
    id: `visita-final:${trabajo}`,
    mensaje: `[visita final] ${quien} abrió la visita final.${mensaje ? ` ${mensaje}` : ''}`,
    visible: 'Abrí la visita final.',
  });
}

export function iniciarVisitas(): void {
  $('#visita-fijar')!.append(botonFijar('asi_periodo'));
  alDejarDeVer(() => mostrarForma(false));
  $('#abrir-final')!.addEventListener('click', () => {
    const caja = $<HTMLInputElement>('#visita-quien')!;
    const conocido = Boolean(almacen.getItem(QUIEN)?.trim());
    ponerOculto(caja, conocido);
    decir('');
    mostrarForma(true);
    (conocido ? $('#visita-si')! : caja).focus();
  });
  $('#visita-no')!.addEventListener('click', () => {
    mostrarForma(false);
    $('#abrir-final')!.focus();
  });
  $('#visita-forma')!.addEventListener('submit', suceso => {
    suceso.preventDefault();
    void abrirFinal();
  });
}
