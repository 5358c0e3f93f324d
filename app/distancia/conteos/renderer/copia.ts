// Lo que se cuenta en una auditoría que lleva otra compu: se lee, y lo demás se ve allá.
import type { Pastilla } from '../../../cimientos/panel/comun/estados.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerCuenta, ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { fechaCorta } from '../../../cimientos/texto/comun/fecha.ts';
import type { TomaDeCopia } from '../../mirar/comun/registros.ts';
import { clase } from '../comun/palabras.ts';
import { detalle, filaToma } from './piezas.ts';

const SE_VEN = 6;

const porContar = (toma: TomaDeCopia): boolean =>
  toma.tipo === 'arqueo' ? !toma.contado : toma.contados < toma.total;

function comoVa(toma: TomaDeCopia): Pastilla[] {
  if (toma.tipo === 'arqueo')
    return [
      toma.contado ? { tono: 'ok', texto: 'Contado' } : { tono: 'warn', texto: 'Por contar' },
    ];
  const { total, contados } = toma;
  const faltan = total - contados;
  return [
    { tono: contados > 0 ? 'ok' : '', texto: `${contados} de ${total} contados` },
    ...(faltan > 0 ? [{ tono: 'warn' as const, texto: `${faltan} por contar` }] : []),
  ];
}

function fila(toma: TomaDeCopia): HTMLElement {
  const { titulo, tipo, fecha, en } = toma;
  const dia = fechaCorta(fecha);
  const cuando = dia && ` · el conteo, el ${dia}`;
  return filaToma({
    titulo,
    pastillas: comoVa(toma),
    partes: [
      nodo('p', 'nota-papel', `${clase(tipo)}${cuando}`),
      detalle(en ? `Está en ${en}.` : null),
    ],
  });
}

export function pintarTomaCopia(lista: readonly TomaDeCopia[] | null, quien: string): void {
  const tomas = lista ?? [];
  const faltan = tomas.filter(porContar).length;
  const cerrada = yaCerrada();
  ponerCuenta(
    $('#cuenta-toma'),
    faltan > 0 ? `${faltan} por contar` : tomas.length,
    cerrada ? '' : faltan > 0 ? 'warn' : 'ok',
  );
  pintarSeccion('#lista-toma', tomas.length > 0, () => {
    const que = cerrada
      ? 'Lo que contó el equipo, para leer. Las diferencias y el memorándum'
      : 'Lo que cuenta el equipo, para leer. Las diferencias, la hoja para contar y el memorándum';
    const donde = tomas[0]?.en ? 'la compu que tiene cada conteo' : quien;
    ponerTexto($('#toma-nota')!, `${que} se ven en ${donde}.`);
    ponerOculto($('#toma-llegada')!, true);
    $('#toma-celular')!.replaceChildren();
    ponerOculto($('.toma-botones')!, true);
    ponerTexto($('#toma-mensaje')!, '');
    return ponerLista(
      $('#toma-filas')!,
      tomas,
      { clave: ({ en, id }) => `${en}|${id}`, fila },
      'toma',
      SE_VEN,
    );
  });
}
