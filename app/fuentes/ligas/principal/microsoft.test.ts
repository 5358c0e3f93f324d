import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { crearEstado } from '../../../cimientos/nucleo/principal/estado.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import { crearMicrosoft, paginaValida, validar } from './microsoft.ts';
import { ligas } from './tema.ts';

const A = '0a1b2c3d-0000-1111-2222-333344445555';
const B = A.replace('0a', 'ff');

test('sólo se toman los datos que da Microsoft y sólo se abren sus páginas', () => {
  assert.deepEqual(validar(` ${A.toUpperCase()} `, B), { par: `${A}:${B}` });
  for (const [uno, otro] of [
    [A, ''],
    [A, 'b'],
    [`${A};x`, B],
  ])
    assert.ok('error' in validar(uno, otro));
  assert.ok(paginaValida('https://microsoft.com/devicelogin'));
  for (const mala of [
    'http://microsoft.com/devicelogin',
    'https://microsoft.com.otra.mx/x',
    'https://microsoft.com/x?a=1',
    'https://otra.mx/microsoft.com/x',
    'file:///etc/passwd',
    null,
  ])
    assert.equal(paginaValida(mala), false, String(mala));
});

test('el código se contesta en cuanto llega; al acabar se avisa por la aplicación con que se empezó', async t => {
  const casa = carpetaPasajera();
  const microsoft = join(casa, 'microsoft');
  mkdirSync(microsoft);
  const escribir = (nombre: string, dicho: object) =>
    writeFileSync(join(microsoft, nombre), JSON.stringify(dicho));
  const estado = crearEstado();
  const avisos: unknown[] = [];
  estado.ventana = { decir: (_: string, dato: unknown) => avisos.push(dato) } as never;
  let alta = {};
  let anunciar = () => {};
  let pidiendo = false;
  let decir = (_: object) => {};
  let acabar = (_: number) => {};
  const programa: CorrerPrograma = (_, __, opciones) =>
    new Promise(listo => {
      pidiendo = true;
      decir = dicho => opciones?.alRenglon?.(JSON.stringify(dicho));
      acabar = codigo => listo({ codigo, salida: '' });
    });
  const { respuestas: pedir } = crearMicrosoft({
    estado,
    programa,
    sistema: { entorno: {} },
    casaVaremo: () => casa,
    conocida: (una): una is never => false,
    registro: { leerAlta: async () => alta },
    abrirConSuPrograma: async () => true,
    anunciarAuditorias: async () => anunciar(),
    alVer: null,
  });
  const hasta = async (pasa: () => unknown) => {
    while (!pasa()) await new Promise(listo => setTimeout(listo, 5));
  };

  assert.ok('error' in (await pedir.onedriveConectar()), 'sin aplicación');
  // Alguien la guardó en otra compu: llega mientras se ve que falta.
  anunciar = () => escribir('aplicacion.json', { aplicacion: A, directorio: B });
  assert.equal((await pedir.onedrive()).aplicacion, null);
  await hasta(() => avisos.length > 0);
  assert.equal((await pedir.onedrive()).aplicacion, A);
  avisos.length = 0;
  const pedido = pedir.onedriveConectar();
  await hasta(() => pidiendo);
  assert.ok('error' in (await pedir.onedriveConectar()), 'ya lo está pidiendo');
  decir({ codigo: 'X', pagina: 'https://otra.mx/' });
  const codigo = { codigo: 'ABC', pagina: 'https://microsoft.com/devicelogin', minutos: 15 };
  decir(codigo);
  assert.deepEqual(await pedido, codigo);
  assert.deepEqual(await pedir.onedriveConectar(), codigo);
  t.mock.timers.enable({ apis: ['Date'], now: Date.now() + 12 * 60_000 });
  assert.equal((await pedir.onedrive()).codigo?.minutos, 3, 'lo que le queda');

  // Mientras, se abrió otra auditoría, con otra aplicación.
  estado.carpeta = '/v/otra';
  alta = { despacho: { microsoft: { aplicacion: B, directorio: A } } };
  escribir(`${B}_${A}.bin`, { Account: { a: 1 }, RefreshToken: { a: 1 } });
  acabar(0);
  await hasta(() => avisos.length > 0);
  assert.deepEqual(avisos, [{ ok: true }]);
  assert.deepEqual(await pedir.onedrive(), { aplicacion: B, directorio: A, conectado: false });
  escribir(`${B}_${A}.bin`, { Account: { a: 1 }, RefreshToken: {} });
  estado.carpeta = null;
  assert.equal((await pedir.onedrive()).conectado, false);

  // Se cambia la aplicación con un código esperando.
  pidiendo = false;
  const deLaDeAntes = pedir.onedriveConectar();
  await hasta(() => pidiendo);
  decir(codigo);
  await deLaDeAntes;
  const guardada = pedir.onedriveGuardar({ aplicacion: B, directorio: A }, null as never);
  acabar(0);
  await guardada;
  assert.equal((await pedir.onedrive()).codigo, undefined, 'no conecta la nueva');
});

test('la aplicación que alguien guardó en otra compu llega en cuanto aquí haría falta', async () => {
  /** Una compu que todavía no la tiene, con la página abierta. */
  function compu() {
    const casa = carpetaPasajera();
    mkdirSync(join(casa, 'microsoft'));
    const estado = crearEstado();
    const llega = new Promise(listo => {
      estado.ventana = { decir: listo } as never;
    });
    const aqui = { anuncios: 0, llega };
    const tema = ligas({
      base: {
        estado,
        escritorio: {},
        sistema: { entorno: {} },
        casaVaremo: () => casa,
        onedrive: { deQuienSon: async () => ({}) },
        registro: { auditoriasDeLaCompu: async () => [] },
      },
      auditorias: {
        async anunciarAuditorias() {
          aqui.anuncios += 1;
          const suya = JSON.stringify({ aplicacion: A, directorio: B });
          writeFileSync(join(casa, 'microsoft', 'aplicacion.json'), suya);
        },
      },
      panel: { otraVueltaPronto() {}, fuentes: {} },
    } as never);
    return { aqui, ...tema };
  }

  // El alta no manda a registrarla. Se revisa con cada tecla.
  const { aqui, avisoDelAlta } = compu();
  const equipo = join('/c', 'OneDrive - Despacho', 'Equipo');
  const [falta] = await Promise.all([1, 2, 3].map(() => avisoDelAlta(equipo)));
  assert.ok(falta?.pasos);
  await aqui.llega;
  assert.equal((await avisoDelAlta(equipo))?.conectar, 'Conectar ahora');
  assert.equal(aqui.anuncios, 1);

  // El panel que se quedó abierto tampoco sigue diciendo que falta.
  const otra = compu();
  for (const [, paso] of otra.da.ritmo!.cada) await paso();
  await otra.aqui.llega;
});
