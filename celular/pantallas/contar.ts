// Contar en el almacén, a ciegas: se ve qué es y dónde está, nunca cuánto hay en libros.
import { $, con, nodo } from '../../app/cimientos/piezas/renderer/nodo.ts';
import type { Copia, Toma } from '../copia/leer.ts';
import type { Conteo } from '../copia/registros.ts';
import { mostrar } from '../marco/pantallas.ts';
import { botones, decir, principal, segundo } from '../marco/piezas.ts';
import { fotoChica } from './foto.ts';
import { elOrigen } from './memoria.ts';

type Renglon = Toma['renglones'][number];

/** Una cifra con sus comas donde van: «1,190», «2.5». «2,5» no se sabe qué es. */
const CANTIDAD = /^(?:\d{1,3}(?:,\d{3})+|\d+)(?:\.\d+)?$/;
const NO_ES = 'Escribe cuánto contaste, con número: 1,190 o 2.5.';

let contadosAqui = new Map<string, string>();
const claveDe = (toma: Toma, n: number) => `${toma.id}:${n}`;

function caja(etiqueta: string, modo: 'decimal' | 'text') {
  const suya = Object.assign(nodo('input'), { type: 'text', autocomplete: 'off', maxLength: 160 });
  suya.inputMode = modo;
  return { suya, campo: con(nodo('label', 'campo'), etiqueta, suya) };
}

/** La cámara del celular, o una foto que ya se tomó. */
function conFoto(): { elegida: () => Promise<string | undefined>; boton: HTMLElement } {
  const archivo = Object.assign(nodo('input'), { type: 'file', accept: 'image/*', hidden: true });
  const boton = segundo('Tomar foto', () => archivo.click());
  archivo.addEventListener('change', () => {
    boton.textContent = archivo.files?.[0] ? 'Con foto: cambiarla' : 'Tomar foto';
  });
  return {
    elegida: async () => (archivo.files?.[0] ? fotoChica(archivo.files[0]) : undefined),
    boton: con(nodo('span', 'con-archivo'), boton, archivo),
  };
}

interface Forma {
  campos: readonly HTMLElement[];
  conteo: () => Pick<Conteo, 'renglon' | 'contado' | 'nota' | 'cosa'> | { falta: string };
  alMandarse: () => void;
}

function formaDe(copia: Copia, toma: Toma, { alMandarse, campos, conteo }: Forma): HTMLElement {
  const mensaje = Object.assign(nodo('p', 'mensaje'), { role: 'status' });
  const foto = conFoto();
  const guardar = principal('Guardar', async () => {
    const dicho = conteo();
    if ('falta' in dicho) return decir(mensaje, dicho.falta, 'error');
    guardar.disabled = true;
    const suya = await foto.elegida().catch(() => undefined);
    const salio = await elOrigen().contar(copia.vista, {
      ...{ toma: toma.id, cuando: new Date().toISOString(), ...dicho },
      ...(suya && { foto: suya }),
    });
    guardar.disabled = false;
    if ('error' in salio) return decir(mensaje, salio.error, 'error');
    alMandarse();
  });
  return con(nodo('div', 'forma'), ...campos, mensaje, botones(foto.boton, guardar));
}

function renglonDe(copia: Copia, toma: Toma, uno: Renglon): HTMLElement {
  const { codigo, descripcion, n, porque, ubicacion, unidad } = uno;
  const esta = nodo('div', 'fila');
  const pintar = () => {
    const aqui = contadosAqui.get(claveDe(toma, n));
    const hecho = aqui !== undefined || uno.contado;
    const boton = segundo(hecho ? 'Contar otra vez' : 'Escribir lo contado', abrir);
    esta.replaceChildren(
      con(
        nodo('span', 'pastillas'),
        nodo(
          'span',
          `chip ${hecho ? 'ok' : 'warn'}`,
          hecho ? (aqui ? `Contaste ${aqui}` : 'Contado') : 'Por contar',
        ),
      ),
      nodo('strong', '', descripcion || codigo),
      nodo('p', 'nota', [codigo, ubicacion, unidad, porque].filter(Boolean).join(' · ')),
      botones(boton),
    );
  };
  const abrir = () => {
    const cuanto = caja(unidad ? `Cuánto contaste (${unidad})` : 'Cuánto contaste', 'decimal');
    const nota = caja('Nota (si quieres)', 'text');
    esta.querySelector('.acciones')!.replaceWith(
      formaDe(copia, toma, {
        campos: [cuanto.campo, nota.campo],
        conteo() {
          const dicho = cuanto.suya.value.trim();
          if (!CANTIDAD.test(dicho)) return { falta: NO_ES };
          return { renglon: n, contado: dicho.replaceAll(',', ''), nota: nota.suya.value.trim() };
        },
        alMandarse() {
          contadosAqui.set(claveDe(toma, n), cuanto.suya.value.trim());
          pintar();
        },
      }),
    );
    cuanto.suya.focus();
  };
  pintar();
  return esta;
}

/** Lo que se ve en el almacén y se busca después en la lista. */
function loQueViste(copia: Copia, toma: Toma): HTMLElement {
  const esta = nodo('div', 'tarjeta');
  let agregados = toma.piso.agregados;
  const pintar = () =>
    esta.replaceChildren(
      nodo('strong', '', 'Del almacén a la lista'),
      nodo('p', 'nota', toma.piso.porque),
      nodo('p', 'nota', `Van ${agregados} de ${toma.piso.pide}.`),
      botones(segundo('Agregar lo que viste', abrir)),
    );
  const abrir = () => {
    const [que, codigo, lugar] = [
      caja('Qué es', 'text'),
      caja('Su código (si se ve)', 'text'),
      caja('Dónde está', 'text'),
    ];
    const [cuanto, unidad] = [caja('Cuánto hay', 'decimal'), caja('En qué se cuenta', 'text')];
    esta.querySelector('.acciones')!.replaceWith(
      formaDe(copia, toma, {
        campos: [que, codigo, lugar, cuanto, unidad].map(({ campo }) => campo),
        conteo() {
          const de = ({ suya }: ReturnType<typeof caja>) => suya.value.trim();
          if (!de(que)) return { falta: 'Escribe qué es.' };
          if (!CANTIDAD.test(de(cuanto))) return { falta: NO_ES };
          const contado = de(cuanto).replaceAll(',', '');
          const cosa = { descripcion: de(que), codigo: de(codigo), ubicacion: de(lugar) };
          return { cosa: { ...cosa, unidad: de(unidad), contado, nota: '' } };
        },
        alMandarse() {
          agregados += 1;
          pintar();
        },
      }),
    );
    que.suya.focus();
  };
  pintar();
  return esta;
}

export function abrirToma(copia: Copia, toma: Toma): void {
  $('#contar-letrero')!.textContent =
    `${copia.empresa}, ${copia.ejercicio}. Sin señal, se guarda aquí y sale solo al volver.`;
  $('#contar-cuerpo')!.replaceChildren(
    con(nodo('div', 'tarjeta junta'), ...toma.renglones.map(uno => renglonDe(copia, toma, uno))),
    ...(toma.piso.pide > 0 ? [loQueViste(copia, toma)] : []),
  );
  mostrar('contar', { titulo: toma.titulo });
}

/** Al cerrarse, tampoco queda lo que se contó. */
export const olvidarConteos = (): void => {
  contadosAqui = new Map();
};
