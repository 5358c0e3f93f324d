// Cuánto se queda cada copia en la nube.
import assert from 'node:assert/strict';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { crearGente } from '../de-prueba.ts';
import { laSuya } from '../despacho/juntas.ts';
import { DIA } from '../pedido.ts';

test('la que ya nadie nombra y la de un legajo cerrado avisan antes de borrarse, y no vuelven', async () => {
  let adelanto = 0;
  // De noche en México, la nube ya va en el día que sigue.
  const hoy = Date.parse('2026-12-03T01:00:00Z');
  const { pedir, carpeta, empresa, cifrado } = await crearGente(() => hoy + adelanto);
  const [una, cerrada] = ['Una', 'Cerrada'].map(empresa) as [string, string];
  const anunciada = (huella: string) => ({
    huella,
    ejercicio: '2026',
    nombre: cifrado('A'),
    identidad: cifrado('A'),
    carpetas: cifrado('[]'),
  });
  await pedir('auxiliar', 'POST /v1/auditorias/anunciar', {
    auditorias: [una, cerrada].map(anunciada),
  });
  await pedir('titular', 'POST /v1/vistas/copia', { prender: true });
  const mandar = (huella: string, cerrado: boolean) =>
    pedir('auxiliar', 'POST /v1/vistas/publicar', {
      empresa: huella,
      ejercicio: '2026',
      version: 1,
      epoca: 1,
      cerrado,
      manifiesto: 'eA==',
      piezas: [],
    });
  await mandar(una, false);
  await mandar(cerrada, true);

  const ve = async (dias: number) => {
    adelanto = dias * DIA;
    const { dicho } = await pedir('socio', 'POST /v1/vistas', {});
    return dicho.vistas.map((suya: Record<string, unknown>) => [suya.empresa, suya.se_borra]);
  };
  assert.deepEqual(await ve(1), [
    [una, undefined],
    [cerrada, '2027-01-01'],
  ]);
  assert.deepEqual(await ve(31), [[una, undefined]]);
  assert.deepEqual(await ve(85), [[una, '2027-03-02']]);
  assert.deepEqual(await ve(91), []);
  // Su compu sabe que lo que queda de ella es su legajo.
  const como = { empresa: cerrada, ejercicio: '2026' };
  const { dicho } = await pedir('auxiliar', 'POST /v1/vistas/como-esta', como);
  assert.equal(dicho.cerrada, true);

  // Al apagarla no queda ni lo que se quedó a medio mandar.
  const pieza = { ['a'.repeat(32)]: 'eA==' };
  const suya = { empresa: una, ejercicio: '2026' };
  await pedir('auxiliar', 'POST /v1/vistas/piezas', { ...suya, piezas: pieza });
  assert.equal(readdirSync(join(carpeta, 'copias')).length, 1);
  await pedir('titular', 'POST /v1/vistas/copia', { prender: false });
  assert.deepEqual(readdirSync(join(carpeta, 'copias')), []);
});

/** La auxiliar y la encargada llevan el mismo cliente y año, cada una en su carpeta. */
async function enDosEquipos() {
  const gente = await crearGente();
  const { pedir, empresa, cifrado } = gente;
  const una = { empresa: empresa('Una'), ejercicio: '2026' };
  const [nombre, identidad, carpetas] = ['Una', 'Una', '[]'].map(uno => cifrado(uno));
  const anunciada = { huella: una.empresa, ejercicio: '2026', nombre, identidad, carpetas };
  const anunciar = (quien: string, ...auditorias: object[]) =>
    pedir(quien, 'POST /v1/auditorias/anunciar', {
      auditorias,
      senas: { [`${una.empresa} 2026`]: [(quien === 'auxiliar' ? 'a' : 'b').repeat(32)] },
    });
  await pedir('titular', 'POST /v1/vistas/copia', { prender: true });
  const copia = { ...una, version: 1, epoca: 1, manifiesto: 'eA==', piezas: [] };
  for (const quien of ['auxiliar', 'encargada']) {
    await anunciar(quien, anunciada);
    await pedir(quien, 'POST /v1/vistas/publicar', copia);
  }
  const seVen = async (quien: string) =>
    (await pedir(quien, 'POST /v1/vistas', {})).dicho.vistas.map(
      ({ compu }: { compu: string }) => compu,
    );
  return { ...gente, una, anunciar, copia, seVen };
}

test('la que alguien quitó de su lista porque otro equipo lleva a ese cliente ya no se ve entre las de él', async () => {
  const { anunciar, compuDe, copia, pedir, seVen } = await enDosEquipos();
  assert.deepEqual(await seVen('socio'), ['auxiliar', 'encargada'].map(compuDe));
  await anunciar('auxiliar');
  // Tampoco se trae, aunque todavía nadie haya pedido la lista.
  const suya = { ...copia, compu: compuDe('auxiliar'), piezas: ['manifiesto'] };
  assert.deepEqual((await pedir('socio', 'POST /v1/vistas/traer', suya)).dicho.piezas, {});
  assert.deepEqual(await seVen('socio'), [compuDe('encargada')]);
  // La última se queda a la vista: nadie más tiene a ese cliente.
  await anunciar('encargada');
  assert.deepEqual(await seVen('socio'), [compuDe('encargada')]);
});

test('la de un legajo cerrado que alguien quitó de su lista la ve su equipo, y no el otro del mismo cliente', async () => {
  const { anunciar, cifrado, compuDe, copia, ids, invitar, nube, pedir, seVen, una } =
    await enDosEquipos();
  for (const [quien, de] of [
    ['suya', 'auxiliar'],
    ['ajena', 'encargada'],
  ] as const) {
    await invitar(quien);
    const papeles = [{ papel: cifrado('Bancos'), persona: ids[quien]! }];
    const junta = laSuya(nube.datos.despacho, una, compuDe(de))!;
    junta.reparto = { papeles, aprobo: 'titular', fecha: '' };
  }
  await pedir('auxiliar', 'POST /v1/vistas/publicar', { ...copia, version: 2, cerrado: true });
  await anunciar('auxiliar');
  assert.deepEqual(
    [await seVen('suya'), await seVen('ajena')],
    [[compuDe('auxiliar')], [compuDe('encargada')]],
  );
});

test('a quien perdió la auditoría ya no le llega el papel que le había pedido, ni se le espera a una compu sin acceso', async () => {
  const { llevar, pedir, empresa, cifrado, compuDe, ids, nube } = await crearGente();
  const suya = { empresa: empresa('Suya'), ejercicio: '2026' };
  const [nombre, identidad, carpetas] = ['A', 'A', '[]'].map(uno => cifrado(uno));
  const anunciada = { huella: suya.empresa, ejercicio: '2026', nombre, identidad, carpetas };
  await llevar('auxiliar', [anunciada]);
  await pedir('titular', 'POST /v1/vistas/copia', { prender: true });
  const copia = { ...suya, version: 1, epoca: 1, manifiesto: 'eA==', piezas: [] };
  await pedir('auxiliar', 'POST /v1/vistas/publicar', copia);
  const { despacho } = nube.datos;
  despacho.encargados = { [suya.empresa]: ids.encargada! };
  const id = 'f'.repeat(32);
  const pedido = { ...suya, compu: compuDe('auxiliar'), id, papel: 'a'.repeat(32) };
  assert.equal((await pedir('encargada', 'POST /v1/papeles', pedido)).codigo, 200);
  const { accesos } = (await pedir('titular', `GET /v1/accesos?empresa=${suya.empresa}`)).dicho;
  assert.deepEqual([accesos[0].nombre, accesos[0].que], ['Ana Solís', 'papel']);
  const comoVa = async () => (await pedir('encargada', 'POST /v1/papeles/como-va', { id })).codigo;
  assert.equal(await comoVa(), 200);
  despacho.encargados = {};
  assert.equal(await comoVa(), 403);
  despacho.encargados = { [suya.empresa]: ids.encargada! };
  await pedir('titular', 'POST /v1/compus/quitar', { compu: compuDe('auxiliar') });
  assert.equal(await comoVa(), 409);
});
