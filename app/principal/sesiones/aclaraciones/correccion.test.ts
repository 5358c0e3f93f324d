import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { WhoAmI } from '../../../comun/nube/registros.ts';
import type { Lado } from '../../../comun/sesiones/aclaraciones.ts';
import { socioQueFirma } from '../../nube/quien.ts';
import { type Correccion, correccionParaPlatica } from './correccion.ts';

const correccion = (estado: string, mas: Partial<Correccion> = {}): Correccion => ({
  id: 'C7',
  estado,
  ejercicio: '2025',
  origen: 'panel',
  que: 'Bajar la estimación',
  aviso: { tipo: 'cifra' },
  ...mas,
});

/** Firma Laura (p1); Pedro (p2) es el encargado y sólo decide lo que le toca. */
function platicar(c: Correccion, lado: Lado, personaId: string) {
  const reglas = {
    leer: () => [correccion('aviso', { id: 'C1' }), c],
    importa: () => ['pasa la materialidad global', 'cambia la conclusión del papel'],
    puedeDecidir: (yo: WhoAmI | null) => ({ puede: yo?.personaId === 'p1' }),
    puedeDecidirEsta: (yo: WhoAmI | null, firma: unknown, una: Correccion, e: readonly string[]) =>
      Boolean(firma) &&
      (yo?.personaId === 'p1' || (una.resuelve === 'encargado' && e.includes(yo?.nombre ?? ''))),
    ORIGENES: { panel: 'Desde el panel' },
    ESPERAN_SOCIO: ['espera_socio', 'en_espera'],
    ESPERA_PRUEBA: 'espera_prueba',
    DE_HECHOS: ['cifra', 'documento'],
  };
  const alta = {
    ejercicios: { 2025: { socio_firma: { persona_id: 'p1' } } },
    despacho: { encargado: ['Pedro'] },
  };
  const yo = { personaId, nombre: personaId === 'p1' ? 'Laura' : 'Pedro' } as WhoAmI;
  const piezas = {
    reglas,
    registro: { leerAlta: async () => alta },
    nube: { esperarYo: async () => yo, socioQueFirma },
  };
  return correccionParaPlatica(piezas, '/trabajo', 'C7', lado);
}

test('una corrección se platica con quien espera, y la decide sólo quien puede', async () => {
  const suya = { resuelve: 'encargado' };
  const casos: [Correccion, Lado, string, string | undefined][] = [
    [correccion('aviso'), 'persona', 'p2', 'persona'],
    [correccion('espera_socio'), 'persona', 'p2', 'persona'],
    [correccion('espera_prueba'), 'persona', 'p2', undefined],
    [correccion('aviso'), 'socio', 'p1', undefined],
    [correccion('espera_prueba'), 'socio', 'p1', 'socio'],
    [correccion('en_espera'), 'socio', 'p2', undefined],
    [correccion('en_espera', suya), 'socio', 'p2', 'encargado'],
    [correccion('en_espera', { ...suya, ejercicio: '2024' }), 'socio', 'p2', undefined],
  ];
  for (const [c, lado, quien, para] of casos)
    assert.equal((await platicar(c, lado, quien))?.para, para, `${c.estado} ${lado} ${quien}`);

  assert.deepEqual(await platicar(correccion('espera_socio', { sostenida: 'sí' }), 'socio', 'p1'), {
    id: 'C7',
    para: 'socio',
    resuelve: null,
    origen: 'panel',
    origen_texto: 'Desde el panel',
    papel: null,
    rubro: null,
    que: 'Bajar la estimación',
    de: null,
    aviso: { tipo: 'cifra' },
    pesa: 'pasa la materialidad global y cambia la conclusión del papel',
    insiste: 'sí',
    intentos: null,
    estado: 'espera_socio',
    pedido: null,
    de_hechos: true,
    persona_id: 'p1',
  });
});
