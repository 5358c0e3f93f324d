// «Quién responde por la calidad», en la hoja de la cuenta: los cuatro papeles, y los que a la persona le falta aceptar.

import {
  botonesJuntos,
  ponerTexto,
  renglonTitulo,
} from '../../../cimientos/piezas/renderer/comunes.ts';
import {
  type Parte,
  parteHoja,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { $, boton, con, negritas, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import {
  noSePudo,
  preguntaDe,
  preguntaEn,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { PARTES } from '../../../despacho/cuenta/comun/partes.ts';
import type { Cuenta } from '../../../despacho/cuenta/comun/vista.ts';
import { alLeerCuenta, volverALaCuenta } from '../../../despacho/cuenta/renderer/hoja.ts';
import { alCambiarLaGente } from '../../../despacho/gente/renderer/cambios.ts';
import { nombreDelPapel, type PapelConQuien, type VistaDeResponsables } from '../comun/vista.ts';
import { elegirQuien } from './elegir.ts';

const TITULO = 'Quién responde por la calidad';
const PERSONAS = 'Personas del despacho';
const COMO = [
  'Son cuatro papeles: el responsable final, el operativo, el de la independencia y el del seguimiento (NIGC 1, párrafo 20). En un despacho chico una sola persona puede llevar varios.',
  'Se asignan a quien tenga la experiencia, la autoridad y el tiempo para llevarlos, y cada quien acepta el suyo desde su cuenta: así consta que sabe que lo lleva y que responde de él (párrafo 21). Los tres operativos hablan directo con el responsable final (párrafo 22).',
  'El responsable final o el operativo, ya aceptado, es quien aprueba a Varemo en “El expediente de Varemo”.',
];

const POR_EL_TITULAR =
  'Quien es titular de la cuenta ya no tiene acceso: mientras no vuelva a entrar, los asignas tú. Queda anotado, y lo lee cuando entre.';

function cuantosFaltan(faltan: number): string {
  if (faltan === 0) return 'ya están los cuatro';
  return faltan === 1 ? 'falta uno' : `faltan ${faltan}`;
}

const chipDe = ({ quien, porAceptar }: PapelConQuien) => {
  if (!quien) return { texto: 'Sin nadie', tono: 'espera' };
  return porAceptar
    ? { texto: 'Por aceptar', tono: 'espera' }
    : { texto: 'Aceptado', tono: 'listo' };
};

function detalleDe({ quien, porAceptar, acepto }: PapelConQuien): string {
  if (!quien) return 'Nadie lo lleva todavía.';
  return porAceptar
    ? `${quien.nombre}; todavía no lo acepta desde su cuenta.`
    : `${quien.nombre}; lo aceptó el ${acepto}.`;
}

/** La hoja se lee otra vez después de cada cambio: lo que vale es lo que quedó en la nube. */
function filaDe(papel: PapelConQuien, { puede, yo }: VistaDeResponsables): HTMLElement {
  const fila = nodo('div', 'fila-lista calidad-fila');
  fila.dataset.papel = papel.clave;
  const cambiar = boton('boton-vidrio', papel.quien ? 'Cambiar' : 'Asignar', () =>
    elegirQuien({
      papel,
      yo: yo ?? '',
      fila,
      cambiar,
      async alAsignar(dice) {
        await volverALaCuenta(PERSONAS, '.responsables');
        const mensaje = $('#cuenta-cuerpo .responsables > .mensaje-campo');
        if (mensaje) ponerTexto(mensaje, dice);
      },
    }),
  );
  return con(
    fila,
    renglonTitulo(nodo('strong', '', papel.titulo), pastillas([chipDe(papel)])),
    nodo('p', 'detalle', detalleDe(papel)),
    nodo('p', 'nota chica', papel.como),
    puede && botonesJuntos('bloque-botones', cambiar),
  );
}

function contenido(vista: VistaDeResponsables) {
  const { papeles, registro, porElTitular, faltan } = vista;
  const mensaje = nodo('p', 'mensaje-campo');
  mensaje.role = 'status';
  return [
    nodo(
      ...(['p', 'nota'] as const),
      `La norma de gestión de calidad pide quién responde por el sistema del despacho: ${cuantosFaltan(faltan)}.`,
    ),
    porElTitular && nodo('p', 'nota', POR_EL_TITULAR),
    comoFunciona(COMO),
    // Arriba de los papeles: ahí queda la hoja cuando se lee otra vez.
    mensaje,
    con(nodo('div', 'filas'), ...papeles.map(papel => filaDe(papel, vista))),
    registro.length > 0 &&
      comoFunciona(
        registro.map(({ fecha, texto }) =>
          con(nodo('p', 'nota'), negritas(`${fecha}:`), ` ${texto}`),
        ),
        `Registro de cambios · ${registro.length}`,
      ),
  ];
}

const suyaDe = ({ responsables }: Cuenta) => (responsables ?? null) as VistaDeResponsables | null;

/** La de la hoja que se está armando. */
let ultima: VistaDeResponsables | null = null;
alLeerCuenta(cuenta => {
  ultima = suyaDe(cuenta);
});

/** Dentro de «Personas del despacho», para quien administra la cuenta. */
export function bloqueResponsables(vista = ultima): HTMLElement | null {
  if (!vista) return null;
  const bloque = nodo('section', 'responsables');
  let pintada = JSON.stringify(vista);
  // A quien se le quitó el acceso ya no responde de nada.
  alCambiarLaGente(bloque, async () => {
    const cuenta = await varemo.cuenta().catch(() => null);
    const suya = cuenta && suyaDe(cuenta as Cuenta);
    // Si de esto no cambió nada, a quien ya está escogiendo no se le cierra.
    if (!suya || JSON.stringify(suya) === pintada) return;
    pintada = JSON.stringify(suya);
    bloque.replaceChildren(nodo('h3', '', TITULO));
    con(bloque, ...contenido(suya));
  });
  return con(bloque, nodo('h3', '', TITULO), ...contenido(vista));
}

/** Aparte, para los demás. */
export function parteResponsables(cuenta: Cuenta): Parte | null {
  const vista = suyaDe(cuenta);
  if (!vista) return null;
  const { faltan } = vista;
  const parte = parteHoja(TITULO, 'escudo', ...contenido(vista));
  const resumen = faltan === 1 ? 'Falta 1' : `Faltan ${faltan}`;
  resumenDeParte(parte, [
    faltan > 0 ? { texto: resumen, tono: 'espera' } : { texto: 'Ya están los cuatro' },
  ]);
  return parte;
}

/** Lo que le asignaron a la persona y espera que lo acepte, en «Tu papel» o «Tu acceso». */
export function aceptarResponsables(cuenta: Cuenta): HTMLElement | null {
  const vista = suyaDe(cuenta);
  const suyos = vista?.papeles.filter(({ clave }) => vista.porAceptar.includes(clave)) ?? [];
  if (!vista || suyos.length === 0) return null;
  const filas = suyos.map(({ clave, titulo, como }) => {
    const papel = nombreDelPapel(clave);
    const fila = nodo('div', 'fila-lista calidad-fila');
    const aceptar = boton('boton-acento', 'Aceptarlo', () =>
      preguntaEn(
        fila,
        preguntaDe('aceptarResponsable', { papel }),
        async () => {
          const hecho = await varemo.aceptarResponsable(clave).catch(() => null);
          if (!hecho || 'error' in hecho)
            throw noSePudo(hecho?.error || 'No se pudo; intenta otra vez.');
          await volverALaCuenta(vista.puede ? PARTES.papel : PARTES.acceso);
        },
        { reemplaza: botones },
      ),
    );
    const botones = botonesJuntos('bloque-botones', aceptar);
    return con(
      fila,
      renglonTitulo(
        nodo('strong', '', titulo),
        pastillas([{ texto: 'Por aceptar', tono: 'espera' }]),
      ),
      nodo(
        ...(['p', 'nota'] as const),
        `El titular te asignó el papel de ${papel} del sistema de calidad del despacho. ${como}`,
      ),
      botones,
    );
  });
  return con(nodo('div', 'filas por-aceptar'), ...filas);
}
