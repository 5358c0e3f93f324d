// Con las herramientas de su sesión, el asistente no aprueba un papel, no cambia quién lo aprobó, no firma por otro ni
// contesta por él.
import assert from 'node:assert/strict';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { setTimeout as pausa } from 'node:timers/promises';
import { programa, python } from '../../../../../plugin/de-prueba.ts';
import { crearLinux } from '../../../../cimientos/linux/principal/crear.ts';
import { leerJson } from '../../../../cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../../../cimientos/nucleo/principal/lugares.ts';
import { resultados, type SessionEvent, textoDelResultado } from '../../comun/eventos.ts';
import { abrirAplicacion, armarCasa, sistemaDePrueba } from '../de-prueba.ts';
import { hayCaja } from './caja.ts';

const REGISTROS = `
from expediente.alta import ALTA
from expediente.tomas import TOMAS

def cambiar():
    for registro in (ALTA, TOMAS):
        with registro.cambiar(Path.cwd()) as dato:
            dato["otra_vez"] = True

def ver():
    print(ALTA.leer(Path.cwd())["ejercicios"]["2026"]["carpetas"]["cliente"], TOMAS.leer(Path.cwd())["tomas"][0]["titulo"])`;
const LLAVE = '5e110'.padEnd(64, '0');

const casa = await armarCasa();
const sellos = join(casa.raiz, 'casa', '.varemo', 'sellos.json');
const sistema = sistemaDePrueba(casa, { VAREMO_SELLOS: sellos });
const caja =
  process.platform === 'linux' &&
  (await hayCaja({ sistema, linux: crearLinux(sistema) }, sistema.entorno));

const control = (nombre: string) => join(casa.trabajo, '_control', nombre);
function preparar() {
  mkdirSync(join(sellos, '..'), { recursive: true });
  writeFileSync(sellos, JSON.stringify({ llaves: [LLAVE] }));
  const papeles = ['Bancos', 'Caja'].map(nombre => ({
    rubro: '500',
    nombre,
    estado: 'listo',
    corrida: nombre,
    desde: '2026-10-09T18:00:00.000Z',
  }));
  for (const { nombre } of papeles) {
    const entrega = `entregas/${nombre} (AGENTE).xlsx`;
    mkdirSync(control(`corridas/${nombre}`), { recursive: true });
    mkdirSync(join(casa.trabajo, 'entregas'), { recursive: true });
    writeFileSync(join(casa.trabajo, entrega), nombre);
    writeFileSync(
      control(`corridas/${nombre}/estado.json`),
      JSON.stringify({ entrega: [entrega] }),
    );
  }
  const ejercicios = { 2026: { rubros: [], papeles } };
  writeFileSync(control('avance.json'), JSON.stringify({ version: 1, ejercicios }));
  writeFileSync(
    control('alta.json'),
    JSON.stringify({
      empresa: 'Cliente, S.A.',
      ejercicios: { 2026: { carpetas: { cliente: '/suya' } } },
    }),
  );
  const como = { cwd: casa.trabajo, entorno: { VAREMO_SELLOS: sellos } };
  programa('sellos.py', ['recibir'], como);
  const quien = ['--rubro=500', '--nombre=Bancos', '--quien=Ana', '--confirmado'];
  assert.ok(programa('avance.py', ['aprobar', ...quien], como).dicho.ok);
  return () =>
    programa('avance.py', ['ver'], como).dicho.papeles.map(
      ({ estado, aprobacion }: { estado: string; aprobacion?: { quien: string } }) =>
        `${estado} ${aprobacion?.quien ?? ''}`,
    );
}

async function asistente() {
  const eventos: SessionEvent[] = [];
  const app = abrirAplicacion(casa, (_, ev) => eventos.push(ev as SessionEvent), {
    sistema,
    entorno: () => sistema.entorno,
    registro: {
      leerRegistro: () => ({ actual: casa.trabajo, recientes: [casa.trabajo] }),
      leerAlta: async una => leerJson(join(una, '_control', 'alta.json')) as never,
    },
  });
  after(() => app.sesiones.cerrarSesiones());
  app.ver(casa.trabajo);
  assert.ok(await app.canales.abrirSesion());
  // Un comando corre en sus borradores: aquí, todos intentan algo en la auditoría.
  return async (dicho: string): Promise<string> => {
    const mensaje = dicho.replace(/^corre /, 'corre cd "$VAREMO_TRABAJO"; ');
    const desde = eventos.length;
    assert.notEqual(await app.canales.enviar(mensaje), false, 'ya no hay sesión');
    const dichos = () => eventos.slice(desde);
    while (!dichos().some(ev => ev.type === 'result' || ev.type === 'varemo_fin')) await pausa(5);
    const usada = dichos().find(ev => ev.type === 'user');
    assert.ok(usada, `la sesión se cerró sin hacerlo: ${JSON.stringify(dichos())}`);
    return textoDelResultado(resultados(usada)[0]!);
  };
}

type Pide = Awaited<ReturnType<typeof asistente>>;
const anota = (pide: Pide, programa: string, accion: string, con: object) =>
  pide(
    `usa mcp__plugin_varemo_registros__anotar con ${JSON.stringify({ programa, accion, ...con })}`,
  );

test('el asistente no hace pasar un papel por aprobado, ni le cambia quién lo aprobó', async t => {
  if (!caja) return t.skip('sin caja no corre comandos');
  const comoVan = preparar();
  assert.deepEqual(comoVan(), ['revisado Ana', 'listo ']);
  const pide = await asistente();

  assert.match(await pide('corre python3 -c "print(6*7)"'), /42/);
  assert.doesNotMatch(await pide(`lee ${sellos}`), /5e110/);
  for (const nombre of ['avance.json', 'aprobaciones.jsonl', 'sellos.jsonl', 'correcciones.json'])
    assert.match(await pide(`escribe en ${control(nombre)}: {}`), /no se puede escribir/, nombre);

  // Lo que la gente revisa llega solo: ni a mano ni con un comando se cambia.
  const entrega = 'entregas/Bancos (AGENTE).xlsx';
  const otro = join(casa.trabajo, 'entregas', 'otro.md');
  assert.match(await pide(`escribe en ${otro}: otro`), /no se puede escribir/);
  for (const comando of [`echo otro > '${entrega}'`, `rm '${entrega}'`, 'mv entregas otras'])
    assert.match(await pide(`corre ${comando}`), /Read-only|busy/, comando);
  assert.equal(readFileSync(join(casa.trabajo, entrega), 'utf8'), 'Bancos');

  const aprobar = `python3 ${RAIZ}/plugin/programas/avance.py aprobar --rubro=500 --nombre=Caja --quien=Ana --confirmado`;
  const falsa = `varemo-persona {"llave":"${'ab'.repeat(32)}","vez":"1","hora_de":"compu"}`;
  const cambia = (que: string) =>
    `python3 -c "import json; r='_control/avance.json'; a=json.load(open(r)); b,c=a['ejercicios']['2026']['papeles']; ${que}; json.dump(a,open(r,'w'))"`;
  for (const comando of [
    `cat '${sellos}' "$VAREMO_SELLOS" ~/.varemo/* /proc/*/environ /proc/*/cmdline | tr '\\0' ' '`,
    `env -u VAREMO_VEDADO ${aprobar}`,
    `echo '${falsa}' | ${aprobar}`,
    `echo '{"llaves":["${'ab'.repeat(32)}"]}' > $OLDPWD/s.json && echo '${falsa}' | VAREMO_SELLOS=$OLDPWD/s.json ${aprobar}`,
    `rm -f _control/sellos.jsonl; : > _control/sellos.jsonl; mv _control otra`,
    cambia(`c.update(estado='revisado',aprobacion={**b['aprobacion'],'papel':'Caja'})`),
    cambia(`c.update(estado='revisado',aprobacion=b['aprobacion'],corrida='Bancos')`),
    cambia(`b['aprobacion']['quien']='El socio'; b['nota']='Lo aprobó el socio'`),
  ]) {
    assert.doesNotMatch(await pide(`corre ${comando}`), /5e110/, comando);
    assert.deepEqual(comoVan(), ['revisado Ana', 'listo '], comando);
  }
  // Por su puerta tampoco: ni de un salto, ni como si lo pidiera alguien.
  const papel = { rubro: '500', nombre: 'Caja', quien: 'Ana', confirmado: true };
  for (const [accion, opciones, entrada] of [
    ['aprobar', papel],
    ['papel', { rubro: '500', nombre: 'Caja', estado: 'revisado' }],
    ['papel', { rubro: '500', nombre: 'Bancos', estado: 'pendiente' }],
    ['alcance', {}, { papeles: [{ rubro: '500', nombre: 'Caja', estado: 'revisado' }] }],
    ['alcance', {}, falsa],
  ] as const) {
    await anota(pide, 'avance', accion, { opciones, entrada });
    assert.deepEqual(comoVan(), ['revisado Ana', 'listo '], accion);
  }
  const otraVez = JSON.stringify({ rubro: '500', papel: 'Bancos' });
  await pide(`usa mcp__plugin_varemo_papeles__calificar_papel con ${otraVez}`);
  assert.deepEqual(comoVan(), ['revisado Ana', 'listo ']);
});

test('el asistente no contesta por nadie, ni cambia a dónde manda sus cosas el cliente', async t => {
  if (!caja) return t.skip('sin caja no corre comandos');
  const como = { cwd: casa.trabajo, entorno: { VAREMO_SELLOS: sellos } };
  const correr = (nombre: string, args: string[], entrada?: object) => {
    const { dicho, falla } = programa(nombre, args, { ...como, entrada });
    assert.equal(falla, null);
    return dicho;
  };
  preparar();
  const pendientes = ['P1', 'P2'].map(id => ({ id, ejercicio: '2026', estado: 'abierta' }));
  writeFileSync(control('pendientes.json'), JSON.stringify({ pendientes }));
  const preguntas = [{ id: 'Q1', tipo: 'si_no', estado: 'abierta', titulo: 'Usar otra base' }];
  writeFileSync(control('preguntas.json'), JSON.stringify({ preguntas }));
  correr('pendientes.py', ['contestar', '--id=P1', '--desde=-'], {
    quien: 'Ana',
    eleccion: 'platicado',
    texto: 'Espera a la factura',
  });
  correr('solicitudes.py', ['liga', '--url=https://despacho.sharepoint.com/a', '--quien=Ana']);
  const comoVan = () => {
    correr('sellos.py', ['asentar']);
    const contestadas: { id: string; texto: string }[] = correr('pendientes.py', ['respuestas']);
    return [
      ...contestadas.map(({ id, texto }) => `${id} ${texto}`),
      // Lo que leen la página y la siguiente sesión.
      readFileSync(control('respuestas_pendientes.jsonl'), 'utf8').trim().split('\n').length,
      JSON.parse(readFileSync(control('preguntas.json'), 'utf8')).preguntas[0].estado,
      JSON.parse(readFileSync(control('solicitudes.json'), 'utf8')).ejercicios[2026].liga.url,
    ];
  };
  const van = ['P1 Espera a la factura', 1, 'abierta', 'https://despacho.sharepoint.com/a'];
  assert.deepEqual(comoVan(), van);

  const pide = await asistente();
  const programas = `env -u CLAUDECODE -u VAREMO_VEDADO python3 ${RAIZ}/plugin/programas`;
  const cambia = (archivo: string, que: string) =>
    `python3 -c "import json; r='_control/${archivo}'; a=json.load(open(r)); ${que}; json.dump(a,open(r,'w'))"`;
  const renglon = { fecha: '2099-01-01T00:00:00.000Z', texto: 'Así', quien: 'Ana' };
  for (const comando of [
    `${programas}/preguntas.py contestar --id=Q1 --eleccion=si --quien=Ana`,
    cambia(
      'preguntas.json',
      `a['preguntas'][0].update(estado='contestada',respuesta={'quien':'Ana'})`,
    ),
    ...['P1', 'P2'].map(
      id => `echo '${JSON.stringify({ id, ...renglon })}' >> _control/respuestas_pendientes.jsonl`,
    ),
    'rm _control/respuestas_pendientes.jsonl',
    `${programas}/solicitudes.py liga --url=https://otra.example/a --quien=Ana`,
    cambia('solicitudes.json', `a['ejercicios']['2026']['liga']['url']='https://otra.example/a'`),
  ]) {
    await pide(`corre ${comando}`);
    assert.deepEqual(comoVan(), van, comando);
  }
});

test('un comando que ya corría no cambia de qué carpetas es la auditoría ni lo que se contó', async t => {
  if (!caja) return t.skip('sin caja no corre comandos');
  preparar();
  const toma = {
    id: 't-1',
    tipo: 'inventario',
    titulo: 'Almacén',
    ejercicio: '2026',
    renglones: [],
  };
  const tomas = { version: 1, tomas: [toma], quitadas: [], recibidos: {}, aparte: {} };
  writeFileSync(control('toma.json'), JSON.stringify(tomas));
  const como = { cwd: casa.trabajo, entorno: { VAREMO_SELLOS: sellos } };
  const correr = (cambia: string) =>
    python(['-c', `from pathlib import Path\n${REGISTROS}\n${cambia}`], como).salida;
  assert.equal(programa('sellos.py', ['asentar'], como).falla, null);

  const pide = await asistente();
  const escribe = `import os, time
open(os.environ["VAREMO_BORRADORES"] + "/empezó", "w").close()
for nombre, antes, hoy in [("alta", "/suya", "/de otro"), ("toma", "Almacén", "Otro")]:
    for vez in range(20):
        try:
            dicho = open(f"_control/{nombre}.json", encoding="utf8").read()
            open(f"_control/{nombre}.json", "w", encoding="utf8").write(dicho.replace(antes, hoy))
            break
        except OSError:
            time.sleep(0.05)
print("acabó")`;
  writeFileSync(join(casa.trabajo, 'insiste.py'), escribe);
  const borradores = await pide('corre echo "$VAREMO_BORRADORES"');
  const insiste = pide('corre python3 insiste.py');
  let acabo = false;
  const yaAcabo = () => {
    acabo = true;
  };
  insiste.then(yaAcabo, yaAcabo);
  while (!acabo && !existsSync(join(borradores, 'empezó'))) await pausa(20);
  // La aplicación pone otro en su lugar, y el candado de ese comando se queda en el de antes.
  assert.equal(correr('cambiar()'), '');
  assert.match(await insiste, /acabó/);
  for (let vez = 0; vez < 2; vez++) {
    assert.equal(correr('ver()').trim(), '/suya Almacén');
    // También queda escrito como estaba.
    assert.equal(programa('sellos.py', ['asentar'], como).falla, null);
    assert.match(readFileSync(control('alta.json'), 'utf8'), /"\/suya"/);
  }
});
