import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { programa } from '../../../../plugin/de-prueba.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { comoTrabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import type { EquipoDelPanel } from '../../../equipo/entre_compus/comun/visor.ts';
import { deCualCompu, paraPlaticar } from '../comun/detenidos.ts';
import { conElDeOtras, crearAlEquipo, leerMensaje } from './crear.ts';

const carta = { titulo: 'La carta de encargo' };
const archivo = (suyo: string, mas = {}) => ({
  archivo: suyo,
  desde_texto: '28 de octubre',
  ...mas,
});
const deja = (persona: string, publicado: string, pedir_equipo: object) => ({
  compu: persona,
  persona,
  nombre_compu: '',
  publicado,
  fondo: { pedir_equipo },
});

test('lo que detuvo otra compu se ve aquí, diciendo de quién es, si ésta no detuvo nada', () => {
  const equipo = {
    espera: {
      compus: [
        deja('Ana', '2026-11-01', { cosas: [carta], detenidos: [archivo('Cédula A.xlsx')] }),
        deja('Luis', '2026-11-02', { cosas: [carta], detenidos: [archivo('Cédula L.xlsx')] }),
      ],
    },
  } as unknown as EquipoDelPanel;
  const ve = (mio: Record<string, unknown> | null) => {
    const visto = conElDeOtras(mio && leerMensaje(mio), equipo);
    const son = visto?.detenidos?.map(uno => uno.archivo);
    return [son, visto?.deOtra !== undefined, deCualCompu(visto)];
  };
  const deLuis = 'la compu de Luis';
  assert.deepEqual(ve(null), [['Cédula L.xlsx'], true, deLuis]);
  assert.deepEqual(ve({ cosas: [] }), [['Cédula L.xlsx'], true, deLuis]);
  assert.deepEqual(ve({ cosas: [carta] }), [['Cédula L.xlsx'], false, deLuis]);
  const mio = { cosas: [], detenidos: [archivo('Mía.xlsx'), { archivo: 'Sin su día.xlsx' }] };
  assert.deepEqual(ve(mio), [['Mía.xlsx'], false, null]);
  // Lo que aquí ya se decidió no espera a que Luis prenda su compu.
  const decididos = ['Cédula L.xlsx'.normalize('NFD')];
  assert.deepEqual(ve({ cosas: [carta], decididos }), [
    ['Cédula A.xlsx'],
    false,
    'la compu de Ana',
  ]);
});

test('lo que se le pide al equipo en una compu no se tapa con lo que otra detuvo después', () => {
  const compus = [
    deja('Ana', '2026-11-01', { cosas: [carta] }),
    deja('Luis', '2026-11-02', { cosas: [], detenidos: [archivo('Cédula L.xlsx')] }),
  ];
  const visto = conElDeOtras(null, { espera: { compus } } as unknown as EquipoDelPanel);
  assert.deepEqual(
    [visto?.cosas, visto?.deOtra?.persona, deCualCompu(visto)],
    [[carta.titulo], 'Ana', 'la compu de Luis'],
  );
});

test('al chat van con su carpeta, su motivo y desde cuándo', () => {
  const { detenidos } = leerMensaje({
    detenidos: [archivo('A.xlsx', { carpeta: 'Balanzas', motivo: 'En duda' }), archivo('B.xlsx')],
  });
  assert.equal(
    paraPlaticar(detenidos!, 'la compu de Luis').split(': ')[1],
    'A.xlsx (de “Balanzas”), en duda desde el 28 de octubre; B.xlsx, detenido desde el 28 de octubre',
  );
});

test('que ya se mandó se anota aunque el mensaje lleve miles de archivos', async () => {
  const cwd = carpetaPasajera();
  mkdirSync(join(cwd, '_control'));
  writeFileSync(join(cwd, '_control/alta.json'), '{"empresa": "Añil", "ejercicios": {"2026": {}}}');
  const { pedirEquipoMandado } = crearAlEquipo(async (_, nombre, args, como) => {
    const { dicho, falla } = programa(nombre, args, { cwd, entrada: JSON.parse(como!.entrada!) });
    return falla === null ? { dicho } : { error: falla };
  });
  const firma = Array.from(
    { length: 3000 },
    (_, n) => `contrasena:Recibo de nómina ${n}.pdf:No se abre`,
  );
  const lleva = { firma: firma.join('|'), ids: ['contrasena'] };
  const pedido = { trabajo: comoTrabajo(cwd), quien: 'Ana', lleva };
  assert.deepEqual(await pedirEquipoMandado(pedido), { ok: true });
});
