import assert from 'node:assert/strict';
import { test } from 'node:test';
import { auditoria } from '../../../casa/renderer/de-prueba.ts';
import type { AccountAnswer } from '../../../cimientos/nube/comun/registros.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import type { Cuenta } from '../../../despacho/cuenta/comun/vista.ts';
import { comoQuedo, estadoCopia, LO_DECIDE } from '../comun/estado.ts';
import { crearInterruptores } from './crear.ts';

function conLoQueDiga(salida: string, datos: AccountAnswer | null) {
  const corridos: unknown[] = [];
  const publicadas: string[] = [];
  const { mandarCopia, vistasMias } = crearInterruptores({
    async programa(nombre, args, { cwd } = {}) {
      corridos.push([nombre, args[0], cwd]);
      return { codigo: 0, salida };
    },
    leerAlta: async () => null,
    nube: {
      configNube: async () => null,
      ultimaCuenta: () => datos && { datos },
      olvidarYo: () => {},
    },
    auditorias: async () => ({ actual: null, auditorias: [auditoria('Añil', '2026')] }),
    alCambiar() {},
    otrasQueLaMandan: async () => ['la compu de Luis Mora'],
    publicar: trabajo => publicadas.push(trabajo),
    avisar: async () => {},
  });
  const cambiar = (manda: boolean, cual: string) => mandarCopia(manda, comoTrabajo(cual));
  return {
    corridos,
    publicadas,
    vistasMias,
    apagar: (cual = '/casa/Añil') => cambiar(false, cual),
    prender: () => cambiar(true, '/casa/Añil'),
  };
}

test('de una copia sólo se dice que se borró si el programa lo dijo', async () => {
  for (const [salida, quedo] of [
    [
      '{"manda": false}',
      { ok: true, manda: false, espera: false, siguen: ['la compu de Luis Mora'] },
    ],
    ['{}', { error: 'No se pudo cambiar.' }],
    ['', { error: 'No se pudo cambiar.' }],
    ['{"error": "La nube no contesta."}', { error: 'La nube no contesta.' }],
  ] as const)
    assert.deepEqual(await conLoQueDiga(salida, null).apagar(), quedo, salida);
  // Y de la que no se deja leer no se dice que la manda.
  assert.deepEqual(await conLoQueDiga('', null).vistasMias(), []);
});

test('al apagar la de una auditoría que también lleva otra compu se dice que ésa la sigue mandando', () => {
  const quedo = (...siguen: string[]) => comoQuedo('Añil', { manda: false, espera: false, siguen });
  assert.equal(quedo(), 'Añil ya no manda su copia, y se borró de la nube.');
  assert.match(quedo('la compu de Luis'), /La compu de Luis sigue mandando la suya: apágala/);
  assert.match(quedo('la compu de Luis', 'la compu de Sol'), /Luis y la de Sol siguen mandando/);
  const sinSaber = comoQuedo('Añil', { manda: false, espera: false, siguen: null });
  assert.match(sinSaber, /^Esta compu ya no manda .+ Si otra compu también la lleva/);
});

test('a quien no puede cambiar la de todo el despacho se le dice quién sí', () => {
  const nota = (auditorias: boolean, prendida: boolean, algunaVez = prendida) =>
    estadoCopia({
      copia: { existe: true, prendida, puede: false, auditorias, algunaVez },
    } as Cuenta)?.nota;
  assert.match(nota(true, true)!, /^La apaga quien administra la cuenta/);
  assert.match(nota(true, false)!, /^La primera vez la prende quien administra la cuenta/);
  assert.match(nota(true, false, true)!, /^La prende quien administra la cuenta/);
  assert.equal(nota(false, true), LO_DECIDE);
});

test('la que vuelve a mandar su copia la manda en ese momento, o cuando se prenda la del despacho', async () => {
  const apagada = conLoQueDiga('{"manda": false}', null);
  await apagada.apagar();
  assert.deepEqual(apagada.publicadas, []);
  const prendida = conLoQueDiga('{"manda": true}', null);
  const quedo = { ok: true, manda: true, espera: false, siguen: [] } as const;
  assert.deepEqual(await prendida.prender(), quedo);
  assert.deepEqual(prendida.publicadas, ['/casa/Añil']);
  assert.match(comoQuedo('Añil', quedo), /manda su copia otra vez/);
  const sinLaDelDespacho = { estado: 'activa', copia_socio: false } as const;
  const espera = await conLoQueDiga('{"manda": true}', sinLaDelDespacho).prender();
  assert.ok('ok' in espera);
  assert.match(comoQuedo('Añil', espera), /en cuanto se prenda la del despacho/);
  // Apagada la del despacho, en la nube no hay nada que borrar.
  const sinMandar = comoQuedo('Añil', { ...espera, manda: false });
  assert.match(sinMandar, /^Esta compu no va a mandar la copia de Añil cuando se prenda/);
});

test('no la cambia quien no puede, ni la de una auditoría que no es de esta compu', async () => {
  const auxiliar = conLoQueDiga('{"manda": false}', {
    estado: 'activa',
    titular: false,
    administra: false,
  });
  assert.deepEqual(await auxiliar.apagar(), { error: LO_DECIDE });
  const encargado = conLoQueDiga('{"manda": false}', {
    estado: 'activa',
    titular: false,
    rol: 'encargado',
  });
  assert.ok('error' in (await encargado.apagar('/casa/otra')));
  assert.deepEqual(encargado.corridos, []);
  assert.ok('ok' in (await encargado.apagar()));
  assert.deepEqual(encargado.corridos, [['vista.py', 'apagar', '/casa/Añil']]);
});
