import assert from 'node:assert/strict';
import { chmodSync, mkdirSync, utimesSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import test from 'node:test';
import { carpetaPasajera } from '../../../../cimientos/nucleo/principal/archivos.ts';
import { pedidosVivos, textoPedido } from '../../comun/pedidos.ts';
import type { PaperRequest } from '../../comun/registros.ts';
import { papelesParaBorrar } from './para_borrar.ts';

const HORA = 3_600_000;
const AHORA = Date.parse('2026-11-09T18:00:00Z');

test('se borra lo que se bajó y nadie tocó; lo que guardó la persona se queda', async () => {
  const carpeta = carpetaPasajera();
  const llegaron = new Map<string, number>();
  const dejar = (nombre: string, horas: number, modo: number, llego?: number) => {
    const ruta = join(carpeta, nombre);
    writeFileSync(ruta, 'x');
    utimesSync(ruta, new Date(AHORA - horas * HORA), new Date(AHORA - horas * HORA));
    chmodSync(ruta, modo);
    if (llego !== undefined) llegaron.set(ruta, AHORA - llego * HORA);
  };
  dejar('bajado ayer.xlsx', 30, 0o444);
  dejar('bajado hoy.xlsx', 2, 0o444);
  dejar('bajado que se puede cambiar.xlsx', 30, 0o644, 30);
  dejar('bajado y cambiado.xlsx', 30, 0o644, 31);
  dejar('de la persona.xlsx', 30, 0o644);
  mkdirSync(join(carpeta, 'una carpeta'));
  const cuales = async (todas: boolean) =>
    (await papelesParaBorrar(carpeta, { todas, ahora: AHORA, llegaron }))
      .map(ruta => basename(ruta))
      .sort();
  const deAyer = ['bajado ayer.xlsx', 'bajado que se puede cambiar.xlsx'];
  assert.deepEqual(await cuales(false), deAyer);
  assert.deepEqual(await cuales(true), ['bajado ayer.xlsx', 'bajado hoy.xlsx', deAyer[1]]);
  assert.deepEqual(
    await papelesParaBorrar(join(carpeta, 'no está'), { todas: true, ahora: AHORA, llegaron }),
    [],
  );
});

test('un papel que tardó en llegar no se va mientras se revisa', () => {
  const pedido = (suyo: Partial<PaperRequest>): PaperRequest => ({
    id: 'p',
    empresa: 'e',
    compu: 'c',
    papel: 'x',
    archivo: 'a.xlsx',
    quien: 'la compu de Ana',
    estado: 'pedido',
    t: AHORA,
    ...suyo,
  });
  const hace = (horas: number) => AHORA - horas * HORA;
  const suyos = [
    pedido({ id: 'llegó tarde', estado: 'listo', t: hace(71), llego: hace(1), ruta: '/a' }),
    pedido({ id: 'llegó hace días', estado: 'listo', t: hace(80), llego: hace(72), ruta: '/a' }),
    pedido({ id: 'ya se borró', estado: 'listo', llego: hace(1), ruta: '/b' }),
    pedido({ id: 'espera', t: hace(71) }),
    pedido({ id: 'ya no', t: hace(72) }),
    pedido({ id: 'sin hora', t: undefined }),
  ];
  const vivos = pedidosVivos(suyos, ruta => ruta === '/a', AHORA + HORA / 2);
  assert.deepEqual(
    vivos.map(({ id }) => id),
    ['llegó tarde', 'espera'],
  );
  const texto = (suyo: Partial<PaperRequest>) => textoPedido(pedido(suyo), 'la de Ana', AHORA);
  assert.equal(texto({ t: hace(47), en_linea: true }), 'Pedido; llega en unos minutos');
  assert.equal(texto({ t: hace(47) }), 'Pedido; llega cuando se prenda la de Ana');
  assert.match(texto({ t: hace(48) })!, /^Lo pediste hace más de dos días y la de Ana/);
});
