// Una compu que entra a un despacho, contra la nube suplente.
import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { after, beforeEach, test } from 'node:test';
import { abrirNube } from '../../../../suplentes/nube/servidor.ts';
import { compuConWindows } from '../../../cimientos/linux/principal/de-prueba.ts';
import type { Linux } from '../../../cimientos/linux/principal/tipos.ts';
import { yoDe } from '../../../cimientos/nube/comun/yo.ts';
import { leerConfig, partes } from '../../../cimientos/nube/principal/config.ts';
import { leer } from '../../../cimientos/nube/principal/cuenta.ts';
import { huellasDeAntes } from '../../../cimientos/nube/principal/huellas.ts';
import { carpetaPasajera, escribirEntero } from '../../../cimientos/nucleo/principal/archivos.ts';
import { conPermisos } from '../../../cimientos/nucleo/principal/de-prueba.ts';
import { invitar } from '../../gente/principal/operaciones.ts';
import { mensaje } from '../comun/mensaje.ts';
import { crearInvitacion } from './crear.ts';
import { invitacion } from './tema.ts';

const raiz = carpetaPasajera();
let hora = Date.now();
const reloj = () => hora;
const [nube, otra] = await Promise.all(
  ['una', 'otra'].map(cual => abrirNube(join(raiz, cual), { reloj })),
);
after(() => Promise.all([nube!.cerrar(), otra!.cerrar()]));
beforeEach(() => {
  nube!.falla = 'bien';
});

const elTitular = (de = nube!) => leerConfig(de.config);
async function invitacionDe(nombre: string, de = nube!): Promise<string> {
  const suya = await invitar(await elTitular(de), { nombre });
  assert.ok('invitacion' in suya);
  return suya.invitacion;
}

const SIN_WINDOWS = { activo: () => false } as Linux;
let compus = 0;

/** Una compu con sus datos, que entra a `de`. */
function compu({ de = nube!, linux = SIN_WINDOWS, casa = join(raiz, `${++compus}`) } = {}) {
  const archivo = join(casa, '.varemo', 'nube.json');
  const pasos: string[] = [];
  const deAqui: string[] = [];
  const yo = { sabe: true };
  const suNube = {
    archivoNube: () => archivo,
    configNube: () => leerConfig(archivo),
    escribirConfig: (texto: string) =>
      linux.activo()
        ? linux.escribirPrivado(linux.aLinux(archivo), texto)
        : escribirEntero(archivo, texto, { modo: 0o600 }),
    urlNube: () => de.direccion,
    olvidarCuenta: () => void pasos.push('se olvida la cuenta'),
    ultimoYo: () => (yo.sabe ? yoDe({ datos: { estado: 'activa' } }) : null),
  };
  const { conectarDespacho } = crearInvitacion({
    auditoriasDeAqui: async () => deAqui,
    nube: suNube,
    linux,
    alCambiarDePersona: () => void pasos.push('es otra persona'),
    alCambiarDeDespacho: () => void pasos.push('es otro despacho'),
    alEntrar: () => void pasos.push('entró'),
  });
  const entrar = async (pegado: string, conTodo = false) => {
    const dicho = await conectarDespacho(pegado, conTodo);
    return 'error' in dicho ? dicho.error : dicho;
  };
  const config = async () => (await leerConfig(archivo))!;
  return { casa, archivo, pasos, entrar, config, deAqui, yo, suNube };
}
const ENTRA = { ok: true, despacho: 'Peña y Asociados' };

test('con el mensaje pegado entero, una compu nueva es del despacho y nadie más la lee', async () => {
  const [suya, codigo] = [compu(), await invitacionDe('Eva Luna')];
  const pegado = mensaje({ quien: 'Eva', codigo, vence: '2027-01-02' });
  assert.deepEqual(await suya.entrar(pegado), { ...ENTRA, nombre: 'Eva Luna' });
  const texto = readFileSync(suya.archivo, 'utf8');
  assert.match(
    texto,
    /^\{\n "url": ".+",\n "licencia": "varemo_.+",\n "compu": "[0-9a-f]{32}"\n\}\n$/,
  );
  assert.deepEqual(readdirSync(dirname(suya.archivo)), ['nube.json']);
  conPermisos(suya.archivo, 0o600);
  conPermisos(dirname(suya.archivo), 0o700);
  const config = await suya.config();
  assert.equal(partes(config.licencia)[1], partes((await elTitular())!.licencia)[1]);
  assert.equal((await leer(config)).datos?.persona, 'Eva Luna');
  // Sin internet tampoco cambia de despacho.
  for (const falla of ['bien', 'sin-internet']) {
    nube!.falla = falla;
    assert.match(String(await suya.entrar(codigo)), /ya está conectada/);
  }
  // Leyó que perdió el acceso, y la nube no contesta cuando pega su invitación nueva.
  suya.yo.sabe = false;
  assert.match(String(await suya.entrar(codigo)), /revisa tu internet/);
});

test('una invitación que no sirve no une a nadie, y dice por qué', async () => {
  const [usada, vencida, buena] = await Promise.all(
    ['Uno', 'Dos', 'Tres'].map(n => invitacionDe(n)),
  );
  await compu().entrar(usada!);
  const [codigo, llave] = partes(buena!);
  const [casos, suya] = [new Map<string, RegExp>(), compu()];
  casos.set(' ', /^Pega aquí/);
  for (const una of [codigo, `${codigo}.`, `${codigo.toUpperCase()}.${llave}`, `x${buena}`, 'hola'])
    casos.set(una, /^Falta parte de la invitación/);
  casos.set(`inv_${'x'.repeat(19)}.${llave}`, /^Falta parte/);
  casos.set(`inv_${'x'.repeat(41)}.${llave}`, /^Falta parte/);
  casos.set(usada!, /ya se usó el \d+ de \w+ de \d+/);
  // Cada despacho sólo conoce las suyas.
  casos.set(await invitacionDe('Cuatro', otra), /no es de ningún despacho/);
  for (const [pegado, dice] of casos) assert.match(String(await suya.entrar(pegado)), dice);
  hora += 7 * 86_400_000;
  assert.match(String(await suya.entrar(vencida!)), /venció el/);
  nube!.falla = 'sin-internet';
  assert.match(String(await suya.entrar(buena!)), /revisa tu internet/);
  assert.equal(await suya.config(), null);
  assert.deepEqual(suya.pasos, []);
});

test('si al copiarla le faltó el final, no entra con media llave, y completa sigue sirviendo', async () => {
  const [suya, invitacion] = [compu(), await invitacionDe('Eva Luna')];
  for (const pegada of [invitacion.slice(0, -2), invitacion.replace(/.{9}$/, ' $&')])
    assert.match(String(await suya.entrar(pegada)), /^Falta parte de la invitación/);
  assert.equal(await suya.config(), null);
  // Aunque haya cerrado la aplicación para buscar el mensaje.
  const otraVez = compu({ casa: suya.casa });
  assert.deepEqual(await otraVez.entrar(invitacion), { ...ENTRA, nombre: 'Eva Luna' });
});

test('si algo se corta o no se puede guardar, la misma invitación sigue sirviendo en esa compu', async () => {
  // No hay dónde guardar: la invitación ni se gasta.
  const [sinLugar, una] = [compu(), await invitacionDe('Eva Luna')];
  mkdirSync(sinLugar.casa, { recursive: true });
  writeFileSync(join(sinLugar.casa, '.varemo'), '');
  assert.match(String(await sinLugar.entrar(una)), /^No se pudo guardar tu acceso/);
  assert.deepEqual(await compu().entrar(una), { ...ENTRA, nombre: 'Eva Luna' });

  // La nube la dio por usada, pero su respuesta no llegó.
  const [cortada, otraCompu, dos] = [compu(), compu(), await invitacionDe('Ana Solís')];
  nube!.falla = 'cortada';
  assert.match(String(await cortada.entrar(dos)), /^No se pudo conectar/);
  nube!.falla = 'bien';
  assert.match(String(await otraCompu.entrar(dos)), /ya se usó/);
  assert.deepEqual(await cortada.entrar(dos), { ...ENTRA, nombre: 'Ana Solís' });

  // El disco falló justo al guardar: el acceso ya dado espera, sin pedirle nada más a la nube.
  const [llena, tres] = [compu(), await invitacionDe('Luis Mora')];
  mkdirSync(llena.archivo, { recursive: true });
  assert.match(String(await llena.entrar(tres)), /tu invitación sigue sirviendo/);
  rmSync(llena.archivo, { recursive: true });
  nube!.falla = 'sin-internet';
  assert.deepEqual(await llena.entrar(tres), { ...ENTRA, nombre: 'Luis Mora' });
  nube!.falla = 'bien';
  assert.equal((await leer(await llena.config())).datos?.persona, 'Luis Mora');
});

test('quien regresa a su compu la conserva; si es de otra persona o de otro despacho, empieza de nuevo', async () => {
  const titular = await elTitular();
  const suya = compu();
  const entraOtraVez = async (id: string) => {
    const invitacion = await invitar(titular, { id });
    assert.ok('invitacion' in invitacion);
    assert.ok(typeof (await suya.entrar(invitacion.invitacion)) === 'object');
    return (await suya.config()).compu;
  };
  const gente = () => nube!.datos.despacho.personas;
  await suya.entrar(await invitacionDe('Eva Ríos'));
  const eva = gente().at(-1)!;
  const { compu: numero } = await suya.config();
  // Como lo deja la aplicación al leer su cuenta.
  const conNombre = () => {
    const leido = JSON.parse(readFileSync(suya.archivo, 'utf8'));
    writeFileSync(suya.archivo, JSON.stringify({ ...leido, persona: eva.nombre }));
  };
  conNombre();
  await leer(await suya.config());

  const quitar = (ruta: string, cuerpo: object) =>
    fetch(`${nube!.direccion}/v1/${ruta}`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${partes(titular!.licencia)[0]}` },
      body: JSON.stringify(cuerpo),
    });
  await quitar('personas/baja', { id: eva.id });
  suya.pasos.length = 0;
  assert.equal(await entraOtraVez(eva.id), numero);
  assert.deepEqual(suya.pasos, ['se olvida la cuenta', 'entró']);

  // La que perdió el acceso fue la compu.
  conNombre();
  await leer(await suya.config());
  const [huella] = Object.entries(nube!.datos.despacho.compus).find(([, { de }]) => de === eva.id)!;
  await quitar('compus/quitar', { compu: huella });
  const nuevo = await entraOtraVez(eva.id);
  assert.notEqual(nuevo, numero);
  const deAntes = () => JSON.parse(readFileSync(suya.archivo, 'utf8')).antes;
  assert.deepEqual(deAntes(), [numero], 'lo que su equipo le dejó con ese número todavía le llega');
  assert.deepEqual(huellasDeAntes(await suya.config()), [huella], 'no se le pide entrar otra vez');

  await quitar('personas/baja', { id: eva.id });
  const enOtro = compu({ de: otra!, casa: suya.casa });
  // Los clientes del que dejó no le llegan a éste sin que ella lo diga.
  const [suInvitacion, seQueda] = [await invitacionDe('Eva Ríos', otra), (await suya.config()).url];
  enOtro.deAqui.push('Comercial del Añil');
  const pregunta = { despacho: 'Peña y Asociados', deOtro: ['Comercial del Añil'] };
  assert.deepEqual(await enOtro.entrar(suInvitacion), pregunta);
  assert.deepEqual([(await suya.config()).url, enOtro.pasos], [seQueda, []]);
  // Con su disco desconectado también se pregunta por ella.
  const auditorias = [
    { empresa: 'Índigo', existe: false },
    { empresa: 'Una', prueba: true },
  ];
  const { respuestas } = invitacion({
    base: { datos: suya.casa, linux: SIN_WINDOWS },
    nube: enOtro.suNube,
    auditorias: { listaAuditorias: async () => ({ auditorias }) },
  } as never).da;
  const porElla = await respuestas.conectarDespacho(suInvitacion, false);
  assert.deepEqual(porElla, { ...pregunta, deOtro: ['Índigo'] });
  await enOtro.entrar(suInvitacion, true);
  assert.notEqual((await enOtro.config()).compu, nuevo);
  assert.equal((await enOtro.config()).url, otra!.direccion);
  assert.equal(deAntes(), undefined);
  assert.deepEqual(enOtro.pasos, [
    'es otra persona',
    'es otro despacho',
    'se olvida la cuenta',
    'entró',
  ]);
});

test('la auditoría cuyo disco no está al cambiar de despacho cambia de gente en cuanto lo conectan', async () => {
  const suya = compu({ de: otra! });
  mkdirSync(dirname(suya.archivo), { recursive: true });
  const deAntes = { url: nube!.direccion, licencia: `varemo_${'x'.repeat(19)}.otra` };
  writeFileSync(suya.archivo, JSON.stringify({ ...deAntes, compu: 'a'.repeat(32) }));
  const auditorias = [
    { trabajo: '/ocupada', existe: true },
    { trabajo: '/en su disco', existe: false },
    { trabajo: '/una', existe: true },
  ];
  const corridos: string[][] = [];
  const nada = async () => {};
  const { respuestas, ritmo, sigueAuditorias } = invitacion({
    base: {
      datos: suya.casa,
      linux: SIN_WINDOWS,
      anotar: assert.fail,
      avisarAuditorias: nada,
      async programa(_: string, [, , ...args]: string[]) {
        corridos.push(args);
        return { codigo: args[1] === '/ocupada' && corridos.length < 4 ? 1 : 0, salida: '' };
      },
    },
    nube: suya.suNube,
    accesos: { olvidarCola: nada },
    copiasDelDespacho: { cambioLaPersona: nada, quitarLasQueYaNo: nada },
    auditorias: { listaAuditorias: async () => ({ auditorias }), anunciarAuditorias: nada },
    plantillas: { revisarPlantillas: nada },
    reparto: { vueltaEquipo: nada },
  } as never).da;
  const dicho = await respuestas.conectarDespacho(await invitacionDe('Eva Ríos', otra), true);
  assert.equal('ok' in dicho && dicho.ok, true, JSON.stringify(dicho));
  const [[, otraVez]] = ritmo.cada;
  await otraVez();
  await otraVez();
  auditorias[1] = { trabajo: '/en su disco 1', existe: true };
  await sigueAuditorias.cerrada!('/en su disco', true, '/en su disco 1');
  await otraVez();
  await otraVez();
  const suyas = ['/ocupada', '/una', '/ocupada', '/en su disco 1'];
  assert.deepEqual(corridos, [[], ...suyas.map(una => ['--trabajo', una])]);
});

test('en Windows el acceso queda adentro de Linux; mientras no está listo, la invitación espera', {
  skip: process.platform === 'win32',
}, async () => {
  const { linux, casa } = compuConWindows();
  const invitacion = await invitacionDe('Eva Luna');
  const sinListo = compu({ linux: { ...linux, revisar: async () => false } });
  assert.match(String(await sinListo.entrar(invitacion)), /^Primero prepara tu compu/);
  const suya = compu({ linux, casa });
  assert.deepEqual(await suya.entrar(invitacion), { ...ENTRA, nombre: 'Eva Luna' });
  conPermisos(suya.archivo, 0o600);
});
