// Un almacén: cada renglón de su lista, y lo que se ve ahí y después se busca en ella.

import { con, nodo } from '../../../app/cimientos/piezas/renderer/nodo.ts';
import { citado } from '../../../app/cimientos/texto/comun/comillas.ts';
import { cantidad, cifraEscrita } from '../../../app/distancia/conteos/comun/cifras.ts';
import type { Copia, Toma } from '../../copia/leer.ts';
import type { YaContado } from '../../copia/registros.ts';
import { hayEscrito } from '../../marco/borradores.ts';
import { botones, pastilla, segundo } from '../../marco/piezas.ts';
import { campo, claveDe, formaDe } from './forma.ts';

const NO_ES = 'Escribe cuánto contaste, con número: 1,190 o 2.5.';

function renglonDe(
  copia: Copia,
  toma: Toma,
  uno: Toma['renglones'][number],
  contados: YaContado['renglones'],
): HTMLElement {
  const { cliente, codigo, descripcion, n, porque, ubicacion, unidad } = uno;
  const esta = nodo('div', 'fila');
  const pintar = () => {
    const aqui = cantidad(contados[n]);
    const hecho = aqui !== '' || uno.contado;
    const dice = aqui ? `Contaste ${aqui}` : hecho ? 'Contado' : 'Por contar';
    esta.replaceChildren(
      con(nodo('span', 'pastillas'), pastilla({ tono: hecho ? 'ok' : 'warn', texto: dice })),
      nodo('strong', '', descripcion || codigo),
      nodo('p', 'nota', [codigo, ubicacion, unidad, porque].filter(Boolean).join(' · ')),
      ...(cliente ? [nodo('p', 'nota', `El cliente contó ${cliente}`)] : []),
      botones(segundo(hecho ? 'Contar otra vez' : 'Escribir lo contado', abrir)),
    );
    if (hayEscrito(claveDe(toma, String(n)))) abrir(false);
  };
  const abrir = (enfocar: unknown = true) => {
    const cuanto = campo(unidad ? `Cuánto contaste (${unidad})` : 'Cuánto contaste', 'decimal');
    const nota = campo('Nota (si quieres)');
    const forma = formaDe(copia, toma, {
      cual: String(n),
      campos: [cuanto, nota],
      conteo() {
        const contado = cifraEscrita(cuanto.dice());
        return contado ? { renglon: n, contado, nota: nota.dice() } : { falta: NO_ES };
      },
      dice: () => `Contaste ${cuanto.dice()} de ${citado(descripcion || codigo)}`,
      alMandarse() {
        contados[n] = cuanto.dice();
        pintar();
      },
    });
    esta.querySelector('.acciones')!.replaceWith(forma);
    if (enfocar) cuanto.suyo.focus();
  };
  pintar();
  return esta;
}

function loQueViste(copia: Copia, toma: Toma, cosas: number): HTMLElement {
  const { pide, porque } = toma.piso;
  let agregados = Math.max(toma.piso.agregados, cosas);
  const esta = nodo('div', 'tarjeta');
  const pintar = () =>
    esta.replaceChildren(
      nodo('strong', '', 'Del almacén a la lista'),
      nodo('p', 'nota', porque),
      nodo('p', 'nota', `Van ${agregados} de ${pide}.`),
      botones(segundo('Agregar lo que viste', abrir)),
    );
  const abrir = () => {
    const que = campo('Qué es');
    const [codigo, lugar] = [campo('Su código (si se ve)'), campo('Dónde está')];
    const [cuanto, unidad] = [campo('Cuánto hay', 'decimal'), campo('En qué se cuenta')];
    const forma = formaDe(copia, toma, {
      cual: 'piso',
      campos: [que, codigo, lugar, cuanto, unidad],
      conteo() {
        const contado = cifraEscrita(cuanto.dice());
        if (!que.dice()) return { falta: 'Escribe qué es.' };
        if (!contado) return { falta: NO_ES };
        const cosa = { descripcion: que.dice(), codigo: codigo.dice(), ubicacion: lugar.dice() };
        return { cosa: { ...cosa, unidad: unidad.dice(), contado, nota: '' } };
      },
      dice: () => `Viste ${cuanto.dice()} de ${citado(que.dice())}`,
      alMandarse() {
        agregados += 1;
        pintar();
      },
    });
    esta.querySelector('.acciones')!.replaceWith(forma);
    que.suyo.focus();
  };
  pintar();
  return esta;
}

export const pintarAlmacen = (copia: Copia, toma: Toma, ya: YaContado): HTMLElement[] => [
  con(
    nodo('div', 'tarjeta junta'),
    ...toma.renglones.map(uno => renglonDe(copia, toma, uno, ya.renglones)),
  ),
  ...(toma.piso.pide > 0 ? [loQueViste(copia, toma, ya.cosas)] : []),
];
