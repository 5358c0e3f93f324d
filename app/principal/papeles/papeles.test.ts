import assert from 'node:assert/strict';
import { mkdirSync, symlinkSync, utimesSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import test from 'node:test';
import type { Avance, Papel } from '../../comun/panel/avance.ts';
import { puerta } from '../carpetas/puerta.ts';
import { carpetaPasajera } from '../nucleo/archivos.ts';
import { crearAbrirPapeles } from './abrir.ts';
import { clavesDeLosPapeles } from './crear.ts';

const casa = carpetaPasajera();
const [trabajo, espejo] = [join(casa, 'trabajo'), join(casa, 'espejo')];

function dejar(ruta: string, dice: unknown = 'x', dias = 0): string {
  mkdirSync(dirname(ruta), { recursive: true });
  writeFileSync(ruta, typeof dice === 'string' ? dice : JSON.stringify(dice));
  const cuando = Date.now() / 1000 - dias * 86_400;
  utimesSync(ruta, cuando, cuando);
  return ruta;
}

const abiertos: string[] = [];
const abrir = crearAbrirPapeles({
  abierta: () => trabajo,
  puerta,
  registro: { arreglar: (alta: unknown) => alta },
  abrir: async (ruta: string) => {
    abiertos.push(ruta);
    return { ok: true };
  },
} as unknown as Parameters<typeof crearAbrirPapeles>[0]);

test('de un papel se abre lo que nombra su reporte: lo de su ejercicio y lo más nuevo', async () => {
  const corrida = (id: string, estado: object, reporte?: string) => {
    dejar(join(trabajo, '_control/corridas', id, 'estado.json'), { id, ...estado });
    if (reporte) dejar(join(trabajo, '_control/corridas', id, 'reporte.md'), reporte);
  };
  const entrega = (ruta: string, dias = 0) => dejar(join(trabajo, 'entregas', ruta), 'x', dias);
  entrega('2025/Bancos (AGENTE).xlsx');
  entrega('2026/viejo/Bancos (AGENTE).xlsx', 3);
  const buena = entrega('2026/Bancos (AGENTE).xlsx', 1);
  const caja = entrega('2026/Caja chica (AGENTE).docx');
  corrida('a', { ejercicio: '2026' }, 'Quedó en `entregas/2026/BANCOS (AGENTE).xlsx`.');
  corrida('b', { ejercicio: '2026', plantilla: 'plantillas/Caja chica.docx' });
  corrida('c', { ejercicio: '2026' });
  assert.deepEqual(await abrir.abrirPapel('a'), { ok: true });
  assert.deepEqual(await abrir.abrirPapel('b'), { ok: true });
  assert.deepEqual(abiertos.splice(0), [buena, caja]);
  // Su reporte también nombra otro papel, más nuevo, y otro rubro tiene uno que se llama igual.
  const suya = entrega('500 EFECTIVO/2026/Sumaria (AGENTE).xlsx', 2);
  entrega('510 CLIENTES/2026/Sumaria (AGENTE).xlsx');
  corrida('d', { rubro: '500', ejercicio: '2026' }, 'Sumaria (AGENTE).xlsx y Bancos (AGENTE).xlsx');
  // Lo que su estado dice que entregó manda, si sigue en `entregas`.
  symlinkSync(dejar(join(casa, 'ajeno.xlsx')), join(trabajo, 'entregas/Liga (AGENTE).xlsx'));
  const dicha = (ruta: string) => ({ ejercicio: '2026', entrega: ['entregas/REVISION.md', ruta] });
  corrida('e', dicha('entregas/2026/Caja chica (AGENTE).docx'), 'Bancos (AGENTE).xlsx');
  corrida('f', dicha('entregas/Liga (AGENTE).xlsx'));
  for (const una of ['d', 'e']) assert.deepEqual(await abrir.abrirPapel(una), { ok: true });
  assert.deepEqual(abiertos.splice(0), [suya, caja]);
  for (const mala of ['c', 'f', 'no-hay', '..', 'a/../b'])
    assert.ok((await abrir.abrirPapel(mala)).error, mala);
});

test('lo que llegó se abre de su copia, y nada de fuera de ella', async () => {
  dejar(join(trabajo, '_control/alta.json'), {
    ejercicios: { 2026: { espejos: { cliente: espejo } } },
  });
  const acta = dejar(join(espejo, 'archivos/Legal/Acta.pdf'));
  const ajeno = dejar(join(casa, 'secreto.txt'));
  symlinkSync(ajeno, join(espejo, 'archivos/liga.txt'));
  assert.deepEqual(await abrir.abrirLoQueLlego({ de: 'cliente', ruta: 'Legal/Acta.pdf' }), {
    ok: true,
  });
  assert.deepEqual(abiertos.splice(0), [acta]);
  for (const ruta of ['../../secreto.txt', ajeno, 'liga.txt', '', 'Legal/Otra.pdf'])
    assert.ok((await abrir.abrirLoQueLlego({ de: 'cliente', ruta })).error, ruta);
  assert.ok((await abrir.abrirLoQueLlego({ de: 'legajo', ruta: 'Legal/Acta.pdf' })).error);
  assert.deepEqual(abiertos, []);
});

test('sólo se busca lo que alguien espera, y un programa que falló se vuelve a intentar', async t => {
  // Al empezar un rato de cinco minutos, para que no cambie a la mitad.
  let hora = 300_000_000;
  t.mock.method(Date, 'now', () => hora);
  const corridos: string[] = [];
  let falla = false;
  const papel = (nombre: string, mas: Partial<Papel>) => ({ rubro: '5', nombre, ...mas }) as Papel;
  let avance = { rubros: [], papeles: [papel('Caja', { estado: 'listo' })] } as Avance;
  const claves = clavesDeLosPapeles({
    anotar: () => {},
    alAcabar: () => {},
    avance: async () => avance,
    async programa(nombre) {
      corridos.push(nombre);
      const papeles = [
        { rubro: '5', nombre: 'Bancos', archivo: 'Estado.pdf', ruta: 'Estado.pdf', de: 'cliente' },
      ];
      return { codigo: falla ? 1 : 0, salida: JSON.stringify({ papeles }) };
    },
  });
  const vuelta = async () => {
    const dicho = await claves.avance({ trabajo, puerta });
    await new Promise(listo => setTimeout(listo));
    return dicho!.papeles.map(({ parece }) => parece?.archivo);
  };
  await vuelta();
  assert.deepEqual(corridos, []);
  const bancos = papel('Bancos', { estado: 'espera', cierra: 'El estado de cuenta' });
  avance = { rubros: [], papeles: [bancos, papel('Otro', { estado: 'espera' })] };
  await vuelta();
  assert.deepEqual(await vuelta(), ['Estado.pdf', undefined]);
  assert.deepEqual(corridos, ['esperas.py']);
  falla = true;
  avance = { rubros: [], papeles: [{ ...bancos, cierra: 'Otra cosa' }] };
  await vuelta();
  await vuelta();
  assert.equal(corridos.length, 2);
  hora += 61_000;
  await vuelta();
  assert.equal(corridos.length, 3);
});
