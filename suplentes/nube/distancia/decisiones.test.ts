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
