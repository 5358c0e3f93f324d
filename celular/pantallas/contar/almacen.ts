// Un almacén: cada renglón de su lista, y lo que se ve ahí y después se busca en ella.

import { con, nodo } from '../../../app/cimientos/piezas/renderer/nodo.ts';
import { citado } from '../../../app/cimientos/texto/comun/comillas.ts';
import { cantidad, cifraEscrita } from '../../../app/distancia/conteos/comun/cifras.ts';
import type { Copia, Toma } from '../../copia/leer.ts';
import type { YaContado } from '../../copia/registros.ts';
import { hayEscrito } from '../../marco/borradores.ts';
import { botones, pastilla, segundo } from '../../marco/piezas.ts';
import { campo, claveDe, formaDe, type SeCuenta } from './forma.ts';

const NO_ES = 'Escribe cuánto contaste, con número: 1,190 o 2.5.';

function renglonDe(
  copia: Copia,
  toma: Toma,
  uno: Toma['renglones'][number],
  contados: YaContado['renglones'],
): { esta: HTMLElement; alDia: (contado: boolean) => void } {
  const { cliente, codigo, descripcion, n, porque, ubicacion, unidad } = uno;
  let { contado } = uno;
  const esta = nodo('div', 'fila');
  const comoVa = () => {
    const aqui = cantidad(contados[n]);
    const hecho = aqui !== '' || contado;
    const texto = aqui ? `Contaste ${aqui}` : hecho ? 'Contado' : 'Por contar';
    const chip = pastilla({ tono: hecho ? 'ok' : 'warn', texto });
    return { hecho, rotulo: con(nodo('span', 'pastillas'), chip) };
  };
  const pintar = () => {
    const { hecho, rotulo } = comoVa();
    esta.replaceChildren(
      rotulo,
      nodo('strong', '', descripcion || codigo),
      nodo('p', 'nota', [codigo, ubicacion, unidad, porque].filter(Boolean).join(' · ')),
      ...(cliente ? [nodo('p', 'nota', `El cliente contó ${cantidad(cliente)}`)] : []),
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
        const cifra = cifraEscrita(cuanto.dice());
        return cifra ? { renglon: n, contado: cifra, nota: nota.dice() } : { falta: NO_ES };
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
  return {
    esta,
    alDia(yaEsta) {
      if (yaEsta === contado) return;
      contado = yaEsta;
      // Lo que se está escribiendo ahí no se toca.
      if (esta.querySelector('.forma'))
        esta.querySelector('.pastillas')!.replaceWith(comoVa().rotulo);
      else pintar();
    },
  };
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

export function pintarAlmacen(copia: Copia, toma: Toma, ya: YaContado): SeCuenta {
  const filas = new Map(
    toma.renglones.map(uno => [uno.n, renglonDe(copia, toma, uno, ya.renglones)]),
  );
  return {
    partes: [
      con(nodo('div', 'tarjeta junta'), ...[...filas.values()].map(({ esta }) => esta)),
      ...(toma.piso.pide > 0 ? [loQueViste(copia, toma, ya.cosas)] : []),
    ],
    alDia(hoy) {
      for (const { contado, n } of hoy.renglones) filas.get(n)?.alDia(contado);
    },
  };
}
