// Lo que se lee en una tarjeta. De contestarla se encarga `tarjeta.ts`.

import { conectado } from '../../../asistente/chat/renderer/estado.ts';
import { esperaSalir } from '../../../asistente/chat/renderer/pedidos/juntas.ts';
import { porContestar, type Tarjeta } from '../../../asistente/sesiones/comun/tarjeta.ts';
import { sinDespacho } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { soyYo } from '../../../cimientos/panel/renderer/en_esta.ts';
import { nombreDeArchivo } from '../../../cimientos/piezas/comun/nombre_archivo.ts';
import { abrirDesde } from '../../../cimientos/piezas/renderer/botones/abrir.ts';
import { iconoArchivo } from '../../../cimientos/piezas/renderer/iconos/iconos.ts';
import { boton, con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { vivo } from '../../../cimientos/piezas/renderer/senales/vivo.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { partesDe } from '../../../cimientos/puente/comun/trabajo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { fechaCorta } from '../../../cimientos/texto/comun/fecha.ts';
import { horaDoce } from '../../../cimientos/texto/comun/hora.ts';
import { conCitas } from '../../../fuentes/leyes/renderer/citas.ts';
import { siLaLee } from '../../../fuentes/ligas/renderer/escritas.ts';
import {
  type Donde,
  decision,
  deQueEra,
  desdeCuando,
  detallesDe,
  rotuloEnPanel,
  textoDe,
  tituloDe,
} from '../comun/palabras.ts';

function botonFuente(trabajo: Trabajo, { id, fuente, fuenteDe }: Tarjeta): HTMLElement {
  const suyo = boton('fuente-archivo', '', () =>
    siLaLee(suyo, async leyo => {
      const pedido = varemo.abrirFuentePregunta({ trabajo, id, leyo });
      await abrirDesde(suyo, pedido);
      return pedido.catch(() => null);
    }),
  );
  suyo.insertAdjacentHTML('beforeend', iconoArchivo(fuente!));
  suyo.ariaLabel = `Abrir ${fuente}`;
  return con(
    suyo,
    con(
      nodo('span', 'fuente-texto'),
      con(nodo('span', 'nombre-carpeta'), talCual(nombreDeArchivo(fuente) || fuente!)),
      fuenteDe && con(nodo('span', 'lugar-carpeta'), 'de ', talCual(fuenteDe)),
    ),
  );
}

/** Con su clic se acepta eso, y no lo que lo explica. */
const seAcepta = ({ ficha, pregunta, recomendacion }: Tarjeta, dice: string): boolean =>
  [pregunta, recomendacion, ficha?.texto, ficha?.antes].includes(dice);

/** Varias cosas por anotar se aceptan de una vez, y se comparan una por una. */
function loQueDice(tarjeta: Tarjeta, dice: string): HTMLElement {
  const entero = seAcepta(tarjeta, dice);
  const cosas = entero && tarjeta.anota ? dice.split('\n') : [];
  if (cosas.length < 2) return conCitas(nodo('dd'), dice, { entero });
  const renglones = cosas.map(una => conCitas(nodo('li'), una, { entero }));
  return con(nodo('dd'), con(nodo('ul'), ...renglones));
}

/** Qué se pregunta, qué recomienda y en qué se basa. */
export function cuerpoDe(
  trabajo: Trabajo,
  { pidio, ...tarjeta }: Tarjeta,
  donde: Donde,
): HTMLElement[] {
  const datos: Tarjeta = {
    ...tarjeta,
    ...(pidio && !soyYo(pidio) && { pidio }),
    ...(sinDespacho() && { decide: 'nadie' }),
  };
  const rotulo = donde.enPanel && porContestar(datos) ? rotuloEnPanel(datos) : '';
  const seVe = partesDe(trabajo).ejercicio;
  // La de otro año también se contesta aquí, y lo dice; la de la materialidad, ya en su título.
  const suyo = datos.materialidadDe ? null : datos.ejercicio;
  const deOtro = seVe && suyo && suyo !== seVe ? ` · ${suyo}` : '';
  const cabeza = con(
    nodo('div', 'pregunta-cabeza'),
    nodo('p', 'pregunta-titulo', tituloDe(datos, donde) + deOtro),
    nodo('span', 'pregunta-numero tal-cual', datos.id),
  );
  const dice = porContestar(datos) ? textoDe(datos, donde) : deQueEra(datos);
  const texto = conCitas(nodo('p', 'pregunta-texto'), dice, { entero: seAcepta(datos, dice) });
  const partes: HTMLElement[] = [
    ...(rotulo ? [nodo('p', 'pregunta-rotulo', rotulo)] : []),
    cabeza,
    texto,
  ];
  if (!porContestar(datos)) return partes;
  partes.push(vivo('p', 'pregunta-desde', () => desdeCuando(datos)));
  const detalles = detallesDe(datos, donde).map(([etiqueta, dice]) =>
    con(nodo('div'), nodo('dt', '', `${etiqueta}:`), loQueDice(datos, dice)),
  );
  if (datos.fuente)
    detalles.push(
      con(
        nodo('div', 'de-la-fuente'),
        nodo('dt', '', 'Fuente:'),
        con(nodo('dd'), botonFuente(trabajo, datos)),
      ),
    );
  if (detalles.length > 0) partes.push(con(nodo('dl', 'pregunta-detalle'), ...detalles));
  return partes;
}

const esDeHoy = (fecha: Date) => fecha.toDateString() === new Date().toDateString();

/** Cómo quedó, quién lo decidió y cuándo. */
export function cierreDe(datos: Tarjeta): (Node | string)[] {
  const { id, respuesta, estado } = datos;
  const dice = decision(datos, soyYo(respuesta?.quien));
  if (!respuesta) return [`· ${dice}`];
  const fecha = new Date(respuesta.t);
  const cuando = esDeHoy(fecha) ? horaDoce(fecha) : fechaCorta(respuesta.t);
  const luego = esperaSalir(id)
    ? ` · se lo paso al asistente en ${conectado() ? 'unos segundos' : 'cuanto se conecte'}`
    : estado === 'por_corregir'
      ? ' · el asistente lo está ajustando'
      : '';
  return ['✓ ', talCual(dice), ' · ', talCual(respuesta.quien), ` · ${cuando}${luego}`];
}
