import assert from 'node:assert/strict';
import { mkdirSync, renameSync, symlinkSync, utimesSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import test from 'node:test';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { crearRegistro } from '../../../cimientos/nucleo/principal/registro.ts';
import type { Avance, Papel } from '../../../cimientos/panel/comun/avance.ts';
import { nuevaVuelta } from '../../../cimientos/panel/principal/fuentes.ts';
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
let donde: object | null = null;
const AQUI = comoTrabajo(trabajo);
const piezas = {
  puerta,
  registro: crearRegistro({ datos: casa, linux: { activo: () => false } as never }),
  programa: async () => ({ codigo: donde ? 0 : 1, salida: JSON.stringify(donde) }),
  abrirDireccion: async (url: string) => abiertos.push(url) > 0,
  escritorio: { mostrarEnSuCarpeta: async (ruta: string) => abiertos.push(ruta) > 0 },
  abrir: async (ruta: string) => {
    abiertos.push(ruta);
    return { ok: true };
  },
} as unknown as Parameters<typeof crearAbrirPapeles>[0];
const abrir = crearAbrirPapeles(piezas);

test('de un papel se abre el archivo que dice el plugin, o su copia con ligas, y nunca algo de fuera', async () => {
  const entrega = dejar(join(trabajo, 'entregas/2026/Bancos (AGENTE).xlsx'));
  const copia = dejar(join(casa, 'legajo/500/Bancos.xlsx'));
  symlinkSync(dejar(join(casa, 'ajeno.xlsx')), join(trabajo, 'entregas/Liga (AGENTE).xlsx'));
  const suya = 'entregas/2026/Bancos (AGENTE).xlsx';
  const casos: [dice: object | null, abre: string[]][] = [
    [{ entrega: suya }, [entrega]],
    [{ entrega: suya, ruta: copia }, [copia]],
    [{ entrega: suya, ruta: join(casa, 'no-hay.xlsx') }, [entrega]],
    [{ entrega: 'entregas/Liga (AGENTE).xlsx' }, []],
    [{ entrega: null, ruta: copia }, []],
    [null, []],
  ];
  for (const [dice, abre] of casos) {
    donde = dice;
    assert.equal('ok' in (await abrir.abrirPapel('a', AQUI)), abre.length > 0);
    assert.deepEqual(abiertos.splice(0), abre);
  }
  donde = { entrega: null, estaba: 'entregas/500 BANCOS/2026' };
  const { error } = (await abrir.abrirPapel('a', AQUI)) as { error: string };
  assert.match(error, /Estaba en “entregas › 500 BANCOS › 2026”/);
  for (const mala of ['..', 'a/../b', 'a b'])
    assert.ok((await abrir.abrirPapel(mala, AQUI)).error, mala);
});

test('un papel se abre aunque la carpeta del equipo, donde está su copia, no conteste', async t => {
  const entrega = dejar(join(trabajo, 'entregas/2026/Caja (AGENTE).xlsx'));
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const abre = crearAbrirPapeles({
    ...piezas,
    programa: (_: string, [que]: string[]) =>
      que === 'copia'
        ? new Promise(() => {})
        : { codigo: 0, salida: '{"entregas": {"a": "entregas/2026/Caja (AGENTE).xlsx"}}' },
  } as unknown as typeof piezas).abrirPapel('a', AQUI);
  t.mock.timers.tick(15_000);
  t.mock.timers.reset();
  assert.deepEqual(await abre, { ok: true });
  assert.deepEqual(abiertos.splice(0), [entrega]);
});

test('lo que llegó se abre de su copia, y nada de fuera de ella', async () => {
  // Un alta que desapareció sigue de como estaba antes de su último cambio.
  dejar(join(trabajo, '_control/anteriores/alta.json'), {
    ejercicios: { 2026: { espejos: { cliente: espejo } } },
  });
  const acta = dejar(join(espejo, 'archivos/Legal/Acta.pdf'));
  const ajeno = dejar(join(casa, 'secreto.txt'));
  symlinkSync(ajeno, join(espejo, 'archivos/liga.txt'));
  assert.deepEqual(await abrir.abrirLoQueLlego({ de: 'cliente', ruta: 'Legal/Acta.pdf' }, AQUI), {
    ok: true,
  });
  assert.deepEqual(abiertos.splice(0), [acta]);
  for (const ruta of ['../../secreto.txt', ajeno, 'liga.txt', '', 'Legal/Otra.pdf'])
    assert.ok((await abrir.abrirLoQueLlego({ de: 'cliente', ruta }, AQUI)).error, ruta);
  assert.ok((await abrir.abrirLoQueLlego({ de: 'legajo', ruta: 'Legal/Acta.pdf' }, AQUI)).error);
  assert.deepEqual(abiertos, []);
});

test('de la carpeta de trabajo sólo se abren documentos y carpetas, y ninguna liga lleva afuera', async () => {
  const nota = dejar(join(trabajo, 'notas/REVISION.md'));
  dejar(join(trabajo, 'notas/abrir.sh'));
  dejar(join(trabajo, 'notas/Programa.app/x'));
  symlinkSync(dejar(join(casa, 'ajeno.pdf')), join(trabajo, 'notas/liga.pdf'));
  for (const ruta of ['notas/REVISION.md', 'notas'])
    assert.deepEqual(await abrir.abrirArchivo(ruta, AQUI), { ok: true });
  for (const ruta of ['notas/abrir.sh', 'notas/Programa.app', 'notas/liga.pdf', '../ajeno.pdf', ''])
    assert.ok((await abrir.abrirArchivo(ruta, AQUI)).error, ruta);
  assert.deepEqual(abiertos.splice(0), [nota, dirname(nota)]);
});

test('la copia de un papel en el legajo se ve en el OneDrive del despacho o en su carpeta', async () => {
  const liga = 'https://despacho-my.sharepoint.com/:x:/g/Bancos.xlsx';
  const copia = dejar(join(casa, 'legajo/500/Bancos.xlsx'));
  const casos: [dice: object | null, contesta: RegExp, abre: string[]][] = [
    [{ liga, ruta: copia }, /"como":"web"/, [liga]],
    [{ liga: 'https://otro.invalid/x', ruta: copia }, /"como":"carpeta"/, [copia]],
    [{ ruta: join(casa, 'no-hay.xlsx') }, /Todavía no está/, []],
    [{ motivo: 'sin_equipo' }, /no tiene carpeta del equipo/, []],
    [{ motivo: 'cerrado' }, /ya se cerró: para agregarlo/, []],
    [null, /No se pudo saber cuál/, []],
  ];
  for (const [dice, contesta, abre] of casos) {
    donde = dice;
    assert.match(JSON.stringify(await abrir.verEnLegajo('a', AQUI)), contesta);
    assert.deepEqual(abiertos.splice(0), abre);
  }
  const malas = ['http://a.sharepoint.com/x', 'https://a.sharepoint.com.otro.invalid/x'];
  for (const url of [...malas, 'https://otro.invalid/a.sharepoint.com/x', 'file:///x', '-a'])
    assert.ok((await abrir.abrirLigaDeFuente(url)).error, url);
  assert.deepEqual(await abrir.abrirLigaDeFuente(liga), { ok: true });
  assert.deepEqual(abiertos.splice(0), [liga]);
});

test('sólo se busca lo que alguien espera, y un programa que falló se vuelve a intentar', async t => {
  // Al empezar un rato de cinco minutos, para que no cambie a la mitad.
  let hora = 300_000_000;
  t.mock.method(Date, 'now', () => hora);
  const corridos: string[] = [];
  let falla = false;
  const corridas = ['Bancos', 'Caja'].map((nombre, i) => ({
    id: `${i}`,
    estado: 'terminada',
    rubro: '5',
    papel: nombre,
    entrega: i === 0 ? ['Bancos (AGENTE).xlsx'] : [],
  }));
  const papel = (nombre: string, mas: Partial<Papel>) => ({ rubro: '5', nombre, ...mas }) as Papel;
  let avance = { rubros: [], papeles: [papel('Caja', { estado: 'listo' })] } as Avance;
  const claves = clavesDeLosPapeles({
    anotar: () => {},
    esperanEnOtras: () => '',
    alAcabar: () => {},
    avance: async () => avance,
    corridas: async () => corridas,
    alta: async () => ({ ejercicios: { 2026: { espejos: { cliente: espejo } } } }) as never,
    async programa(nombre) {
      corridos.push(nombre);
      const papeles = [
        { rubro: '5', nombre: 'Bancos', archivo: 'Estado.pdf', ruta: 'Estado.pdf', de: 'cliente' },
      ];
      return { codigo: falla ? 1 : 0, salida: JSON.stringify({ papeles }) };
    },
  });
  const vuelta = async () => {
    const dicho = await claves.avance(nuevaVuelta(trabajo, puerta));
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
  // Se acaba de copiar lo que llegó: ya se puede abrir.
  dejar(join(espejo, '_control/estado.json'), {});
  await vuelta();
  await vuelta();
  assert.equal(corridos.splice(1).length, 1);
  falla = true;
  avance = { rubros: [], papeles: [{ ...bancos, cierra: 'Otra cosa' }] };
  await vuelta();
  await vuelta();
  assert.equal(corridos.length, 2);
  hora += 61_000;
  await vuelta();
  assert.equal(corridos.length, 3);
  // Ya cerrada, el que esperaba algo se distingue del que nunca se hizo.
  const papeles = [bancos, papel('Caja', { estado: 'espera' })];
  const entregados = async (legajo: NonNullable<Avance['legajo']>) => {
    avance = { rubros: [], papeles, legajo };
    const dicho = await claves.avance(nuevaVuelta(trabajo, puerta));
    return dicho!.papeles.map(({ se_entrego }) => se_entrego);
  };
  assert.deepEqual(await entregados({}), [undefined, undefined]);
  assert.deepEqual(await entregados({ cerrado: '2027-05-20' }), [true, undefined]);
});

test('el programa de trabajo se pone al día también al abrir la visita final, al cambiar el reparto y al contestar un pendiente', async () => {
  const casaDelLibro = join(casa, 'con-programa');
  dejar(join(casaDelLibro, 'Programa 2026.xlsx'));
  dejar(join(casaDelLibro, '_control/programa.json'), { libro: 'Programa 2026.xlsx' });
  let avance = {
    rubros: [],
    papeles: [{ rubro: '5', nombre: 'Caja', estado: 'pendiente' }],
    visitas: { abierta: 'preliminar' },
  } as unknown as Avance;
  let veces = 0;
  const { programa, programaLibro } = clavesDeLosPapeles({
    anotar: () => {},
    esperanEnOtras: () => '',
    alAcabar: () => {},
    avance: async () => avance,
    corridas: async () => [],
    alta: async () => null,
    async programa() {
      veces++;
      return { codigo: 0, salida: JSON.stringify({ estado: 'al_dia', por_anotar: 0 }) };
    },
  });
  const vuelta = async () => {
    await programa(nuevaVuelta(casaDelLibro, puerta));
    await new Promise(listo => setTimeout(listo, 20));
    return veces;
  };
  assert.deepEqual([await vuelta(), await vuelta()], [1, 1]);
  avance = { ...avance, visitas: { abierta: 'final' } };
  assert.deepEqual([await vuelta(), await vuelta()], [2, 2]);
  dejar(join(casaDelLibro, '_control/reparto.json'), {});
  assert.deepEqual([await vuelta(), await vuelta()], [3, 3]);
  dejar(join(casaDelLibro, '_control/pendientes.json'), {});
  assert.deepEqual([await vuelta(), await vuelta()], [4, 4]);

  // Alguien se lo llevó, y después lo regresó.
  const hay = () => programaLibro(nuevaVuelta(casaDelLibro, puerta));
  const [libro, aparte] = [join(casaDelLibro, 'Programa 2026.xlsx'), join(casa, 'aparte.xlsx')];
  renameSync(libro, aparte);
  assert.deepEqual([await hay(), await vuelta()], [false, 4]);
  renameSync(aparte, libro);
  assert.deepEqual([await hay(), await vuelta()], [true, 5]);
});
