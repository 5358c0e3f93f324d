// Quién decide a distancia, según la nube.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { crearGente } from '../de-prueba.ts';

test('a quien le quitaron una auditoría no se le aplica nada de ella, aunque lo haya firmado como de otra', async () => {
  const { cifrado, compuDe, empresa, ids, nube, pedir } = await crearGente();
  const [suya, ajena] = ['Suya', 'Ajena'].map(empresa) as [string, string];
  const anunciada = (huella: string) => ({
    huella,
    ejercicio: '2026',
    nombre: cifrado('A'),
    identidad: cifrado('A'),
    carpetas: cifrado('[]'),
  });
  await pedir('auxiliar', 'POST /v1/auditorias/anunciar', {
    auditorias: [suya, ajena].map(anunciada),
  });
  const { despacho } = nube.datos;
  despacho.encargados = { [suya]: ids.encargada!, [ajena]: ids.encargada! };
  const huella = 'f'.repeat(64);
  await pedir('encargada', 'POST /v1/firmas', { huella, auditoria: suya, aprueba: false });
  const id = 'a'.repeat(32);
  const mandar = (id: string) =>
    pedir('encargada', 'POST /v1/decisiones', {
      id,
      huella,
      empresa: ajena,
      ejercicio: '2026',
      compu: compuDe('auxiliar'),
      de: ids.encargada,
      epoca: 1,
      pieza: 'eA==',
    });
  assert.equal((await mandar(id)).codigo, 200);
  // La que se retiró mientras venía en camino no entra.
  const otra = 'b'.repeat(32);
  await pedir('encargada', 'POST /v1/decisiones/retirar', { id: otra, si_llego: true });
  assert.equal((await mandar(otra)).codigo, 409);
  despacho.encargados = { [suya]: ids.encargada! };
  const { dicho } = await pedir('auxiliar', 'POST /v1/decisiones/tomar', { id, huella });
  assert.deepEqual(dicho.firma.porque, ['sin_socio']);
});

test('cada año lo decide el socio que firma ese año', async () => {
  const { llevar, cifrado, compuDe, empresa, ids, nube, pedir } = await crearGente();
  const titular = nube.datos.despacho.personas.find(({ id }) => !Object.values(ids).includes(id))!;
  const huella = empresa('Una');
  const nombres = { nombre: cifrado('A'), identidad: cifrado('A'), carpetas: cifrado('[]') };
  const auditorias = [
    { huella, ejercicio: '2025', ...nombres, firma: ids.socio },
    { huella, ejercicio: '2026', ...nombres, firma: titular.id },
  ];
  await llevar('auxiliar', auditorias);
  const mandar = async (ejercicio: string, cual: string) =>
    (
      await pedir('socio', 'POST /v1/decisiones', {
        id: cual.repeat(32),
        huella: cual.repeat(64),
        empresa: huella,
        ejercicio,
        compu: compuDe('auxiliar'),
        de: ids.socio,
        epoca: 1,
        pieza: 'eA==',
      })
    ).codigo;
  assert.deepEqual([await mandar('2025', 'a'), await mandar('2026', 'b')], [200, 403]);
  const tomar = { id: 'a'.repeat(32), huella: 'a'.repeat(64) };
  const { dicho } = await pedir('auxiliar', 'POST /v1/decisiones/tomar', tomar);
  assert.deepEqual(dicho.firma.porque, ['firma']);

  // Lo que esperaba una compu a la que se le quitó el acceso ya no se aplica, y no le llega más.
  await mandar('2025', 'c');
  await pedir('titular', 'POST /v1/compus/quitar', { compu: compuDe('auxiliar') });
  const { decisiones } = (await pedir('socio', 'GET /v1/decisiones')).dicho;
  const suya = decisiones.find(({ id }: { id: string }) => id === 'c'.repeat(32));
  assert.deepEqual([suya.estado, suya.sin_acceso], ['cancelada', true]);
  assert.equal(await mandar('2025', 'd'), 404);
  // Lo que contó su encargada espera en el celular a que otra la lleve: no es que no le toque contar.
  nube.datos.despacho.encargados = { [huella]: ids.encargada! };
  const conteo = { id: 'e'.repeat(32), empresa: huella, compu: compuDe('auxiliar'), pieza: 'eA==' };
  const { dicho: alContar } = await pedir('encargada', 'POST /v1/conteos', conteo);
  assert.match(alContar.error, /ya no lleva esa auditoría/);
});

test('la de quien perdió el acceso no cambia quién firma, aunque la compu que la lleva diga que la aplicó', async () => {
  for (const seFue of ['antes', 'después'] as const) {
    const { llevar, cifrado, compuDe, empresa, ids, nube, pedir } = await crearGente();
    const [huella, compu] = [empresa('Una'), compuDe('auxiliar')];
    const nombres = { nombre: cifrado('A'), identidad: cifrado('A'), carpetas: cifrado('[]') };
    await llevar('auxiliar', [{ huella, ejercicio: '2026', ...nombres }]);
    const suya = { id: 'a'.repeat(32), huella: 'a'.repeat(64), de: ids.socio, compu };
    await pedir('socio', 'POST /v1/decisiones', {
      ...suya,
      empresa: huella,
      ejercicio: '2026',
      epoca: 1,
      pieza: 'eA==',
      pone: { firma: 'titular' },
    });
    const irse = () => pedir('titular', 'POST /v1/personas/baja', { id: ids.socio });
    if (seFue === 'antes') await irse();
    await pedir('auxiliar', 'POST /v1/decisiones/tomar', suya);
    // La que ya se estaba aplicando, quedó.
    if (seFue === 'después') await irse();
    const quedo = { ...suya, estado: 'aplicada', resultado: 'eA==' };
    await pedir('auxiliar', 'POST /v1/decisiones/quedo', quedo);
    const firma = nube.datos.despacho.juntas?.[0]?.firma?.quien;
    assert.equal(firma, seFue === 'antes' ? undefined : 'titular');
  }
});
