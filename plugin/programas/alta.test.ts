import assert from 'node:assert/strict';
import {
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { nombreDelLegajo } from '../../app/cimientos/nucleo/comun/altas.ts';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { LLAVE, programa, python } from '../de-prueba.ts';

const casa = carpetaPasajera();

const entorno = { VAREMO_TRABAJOS: join(casa, 'Varemo') };

function alta(accion: string, datos: Record<string, string>) {
  const args = Object.entries(datos).flatMap(([campo, valor]) => [`--${campo}`, valor]);
  return programa('alta.py', [accion, '--json', ...args], { entorno }).dicho;
}

const carpetas = { cliente: join(casa, 'El cliente'), equipo: join(casa, 'El equipo') };
for (const carpeta of Object.values(carpetas)) mkdirSync(carpeta);
const empresa = { empresa: '-Añil  S.A.', ejercicio: '2025', ...carpetas };
const trabajo = join(casa, 'Varemo', '-Añil S.A');
const registro = () => JSON.parse(readFileSync(join(trabajo, '_control/alta.json'), 'utf8'));

test('dar de alta otro año conserva lo que ya había, y el asistente no lee las carpetas ajenas', () => {
  const revisada = alta('revisar', empresa);
  assert.deepEqual([revisada.listo, revisada.datos.trabajo], [true, trabajo]);
  assert.throws(registro, 'revisar no escribe nada');
  assert.equal(alta('guardar', empresa).guardado, true);
  writeFileSync(
    join(trabajo, '_control/alta.json'),
    JSON.stringify({ ...registro(), despacho: { encargado: ['Ana'] } }),
  );
  const otro = { ...empresa, empresa: '-ANIL S.A.', ejercicio: '2026', trabajo };
  assert.equal(alta('guardar', otro).guardado, true);
  const { despacho, ejercicios, identidad } = registro();
  assert.deepEqual([despacho.encargado, identidad], [['Ana'], '-Añil S.A.']);
  assert.deepEqual(ejercicios['2025'].carpetas, carpetas);
  assert.ok(ejercicios['2026'].espejos.cliente.startsWith(`${trabajo} (espejos)/`));
  const { dicho } = programa('alta.py', ['vedado', '--para', 'coordinador'], { cwd: trabajo });
  assert.deepEqual(dicho, Object.values(carpetas));
});

test('una empresa se llama como en su constancia; sólo su carpeta va sin lo que Windows no acepta', () => {
  const larga = `${'Servicios de la Cuenca '.repeat(4)}S.A. de C.V.`;
  const casos = [
    ['Soluciones 24/7, S.A.', 'Soluciones 24-7, S.A', 'Windows'],
    ['La "Única"', 'La Única', 'Windows'],
    ['../afuera', '-afuera', 'Windows'],
    [larga, larga.slice(0, 80).trim(), 'completo es muy largo'],
  ] as const;
  for (const [nombre, suya, porque] of casos) {
    const { datos, errores, avisos } = alta('revisar', { ...empresa, empresa: nombre });
    assert.deepEqual([datos.empresa, errores], [nombre, {}]);
    assert.equal(datos.trabajo, join(casa, 'Varemo', suya));
    assert.ok(avisos.empresa.includes(`“${suya}”: ${porque}`));
  }
  // Dos fideicomisos del mismo banco sólo cambian al final, donde ya no cabe.
  const banco = 'Banco Ejemplo, S.A., Institución de Banca Múltiple, Grupo Financiero Ejemplo, F/';
  const lugarDe = (n: number) => alta('revisar', { ...empresa, empresa: banco + n }).datos.trabajo;
  const primero = lugarDe(1);
  mkdirSync(join(primero, '_control'), { recursive: true });
  const suya = JSON.stringify({ empresa: `${banco}1`, ejercicios: {} });
  writeFileSync(join(primero, '_control/alta.json'), suya);
  assert.deepEqual([lugarDe(1), lugarDe(2)], [primero, `${primero} (2)`]);
  // A otras dos sólo las distingue lo que una carpeta no acepta: la segunda no le quita a la primera las suyas.
  const guardar = (nombre: string) => {
    const { guardado, datos } = alta('guardar', { ...empresa, empresa: nombre });
    assert.ok(guardado);
    return datos.trabajo;
  };
  const solLuna = guardar('Hoteles Sol/Luna');
  const antes = readFileSync(join(solLuna, '_control/alta.json'), 'utf8');
  assert.equal(guardar('Hoteles Sol-Luna'), `${solLuna} (2)`);
  assert.equal(readFileSync(join(solLuna, '_control/alta.json'), 'utf8'), antes);
  assert.equal(guardar('Hoteles  Sol/Luna'), solLuna);
  // La que ya tiene su carpeta sigue en ella: no se le anuncia otra.
  assert.deepEqual(alta('revisar', { ...empresa, trabajo }).avisos.empresa, undefined);
});

test('no se guarda sobre otra empresa, sobre un alta dañada ni en la carpeta del cliente', () => {
  const danada = join(casa, 'dañada');
  mkdirSync(join(danada, '_control'), { recursive: true });
  writeFileSync(join(danada, '_control/alta.json'), '{"empresa": ');
  const casos = [
    [{ ...empresa, empresa: 'Otra', trabajo }, 'trabajo'],
    [{ ...empresa, identidad: 'Añil S.A. (2)', trabajo }, 'trabajo'],
    [{ ...empresa, trabajo: danada }, 'trabajo'],
    [{ ...empresa, trabajo: join(carpetas.cliente, 'adentro') }, 'trabajo'],
    [{ ...empresa, empresa: 'x'.repeat(201) }, 'empresa'],
    [{ ...empresa, ejercicio: '25' }, 'ejercicio'],
    [{ ...empresa, legajo: carpetas.equipo }, 'legajo'],
    [{ ...empresa, cliente: join(casa, 'no-está') }, 'cliente'],
  ] as const;
  for (const [datos, campo] of casos) {
    const { guardado, errores } = alta('guardar', datos);
    assert.deepEqual([guardado, Object.keys(errores)], [false, [campo]]);
  }
  const { listo, faltan } = alta('revisar', { ejercicio: '2025' });
  assert.deepEqual([listo, faltan], [false, ['empresa', 'cliente', 'equipo', 'trabajo']]);
});

test('en Windows, de una carpeta de la red no se dice que ya no está: la persona la está viendo', () => {
  const deServidor = '\\\\SERVIDOR\\Clientes\\Añil';
  const casos = [
    ['cliente', deServidor],
    ['cliente', '/mnt/q/Clientes/Añil'],
    ['trabajo', deServidor],
  ] as const;
  for (const [campo, deLaRed] of casos) {
    const { guardado, errores } = alta('guardar', { ...empresa, [campo]: deLaRed });
    assert.deepEqual([guardado, Object.keys(errores)], [false, [campo]]);
    assert.match(errores[campo], /^Varemo no alcanza esa carpeta/);
  }
});

test('lo del equipo no va donde lo vea el cliente, y la carpeta de otro cliente se pregunta', () => {
  const lista = join(casa, 'vedado.json');
  const [una, otra] = [join(casa, 'Clientes/Uno'), join(casa, 'Clientes/Dos')];
  const deUno = join(casa, 'Equipo de Uno');
  for (const carpeta of [join(una, 'Equipo'), otra, deUno]) mkdirSync(carpeta, { recursive: true });
  const auditorias = [
    {
      trabajo: '/v/Uno',
      propias: ['/v/Uno'],
      carpetas: [una],
      nombres: ['Uno, S.A.'],
      cliente: [una],
      equipo: [deUno],
    },
  ];
  writeFileSync(lista, JSON.stringify({ aplicacion: [], auditorias }));
  const revisar = (datos: Record<string, string>, ...mas: string[]) => {
    const todos = {
      empresa: 'Dos',
      ejercicio: '2025',
      cliente: otra,
      equipo: carpetas.equipo,
      ...datos,
    };
    const args = Object.entries(todos).flatMap(([campo, valor]) => [`--${campo}`, valor]);
    const con = { entorno: { ...entorno, VAREMO_VEDADO_AL_DIA: lista } };
    const { errores, por_confirmar, listo } = programa(
      'alta.py',
      ['revisar', ...args, ...mas],
      con,
    ).dicho;
    return [Object.keys(errores), Object.keys(por_confirmar), listo];
  };
  const casos: [Record<string, string>, string[], string[]][] = [
    [{}, [], []],
    [{ equipo: otra }, ['equipo'], []],
    // Si sólo se vuelve a escoger una, se dice de ésa.
    [{ equipo: otra, cambia: 'cliente' }, ['cliente'], []],
    [{ equipo: otra, cambia: 'legajo' }, [], []],
    [{ empresa: 'UNO S.A.', cliente: una, equipo: join(una, 'Equipo') }, ['equipo'], []],
    [{ empresa: 'Uno, Sociedad Anónima', cliente: una }, [], []],
    [{ cliente: una }, [], ['cliente']],
    [{ cliente: join(una, 'Equipo') }, [], ['cliente']],
    [{ equipo: join(casa, 'Clientes') }, [], ['equipo']],
    [{ equipo: deUno }, [], ['equipo']],
  ];
  for (const [datos, errores, preguntas] of casos)
    assert.deepEqual(revisar(datos), [errores, preguntas, errores.length + preguntas.length === 0]);
  assert.deepEqual(revisar({ cliente: una }, '--confirmada', una), [[], [], true]);
});

test('quien se une a una auditoría que no deja salir su copia tampoco la manda', () => {
  const equipo = join(casa, 'Equipo del Norte');
  const nota = (quien: string, identidad: string, mas = {}) => {
    const suya = join(equipo, 'Varemo (para el equipo)/2026/0a1b2c3d4e5f', quien);
    mkdirSync(suya, { recursive: true });
    writeFileSync(join(suya, 'en_comun.json'), '{}');
    const dicho = { empresa: identidad, identidad, ejercicio: '2026', ...mas };
    writeFileSync(join(suya, 'auditoria.json'), JSON.stringify(dicho));
  };
  nota('aaaaaaaaaaaa', 'Norte, S.A.', { sin_copia: true });
  nota('bbbbbbbbbbbb', 'Sur, S.A.');
  const manda = ['Norte, S.A.', 'Sur, S.A.'].map(nombre => {
    const dicho = alta('guardar', { ...carpetas, empresa: nombre, ejercicio: '2026', equipo });
    const suya = readFileSync(join(dicho.datos.trabajo, '_control/alta.json'), 'utf8');
    return JSON.parse(suya).copia_socio;
  });
  assert.deepEqual(manda, [false, undefined]);
});

test('dos empresas con la misma carpeta del equipo tienen cada una su legajo, el mismo en todas sus compus', () => {
  const vedado = join(casa, 'vedado.json');
  const nota = (equipo: string, identidad: string, n: number, mas = {}) => {
    const dicho = { empresa: identidad, identidad, ejercicio: '2026', ...mas };
    const ano = join(equipo, 'Varemo (para el equipo)', dicho.ejercicio);
    const suya = join(ano, '0a1b2c3d4e5f', `${n}`.repeat(12));
    mkdirSync(suya, { recursive: true });
    writeFileSync(join(suya, 'en_comun.json'), '{}');
    writeFileSync(join(suya, 'auditoria.json'), JSON.stringify(dicho));
  };
  const CASA = `
import sys
from pathlib import Path
from fuentes.ligas import indice
print(indice.casa(Path(sys.argv[1]), "2026").name)`;
  const otra = { trabajo: '/a', nombres: ['Grupo'], propias: ['/a'], carpetas: [], cliente: [] };
  const casos: [string, (equipo: string) => unknown, string][] = [
    ['sola', () => {}, 'Legajo 2026 (Varemo)'],
    ['en esta compu', () => otra, 'Legajo 2026 Uno 2, S.A (Varemo)'],
    ['en otra compu', equipo => nota(equipo, 'Grupo', 1), 'Legajo 2026 Uno 3, S.A (Varemo)'],
    [
      'ya la lleva otra compu, desde antes que la del grupo',
      equipo => [nota(equipo, 'Grupo', 1, { legajo_de: 'Grupo' }), nota(equipo, 'Uno 4, S.A.', 2)],
      'Legajo 2026 (Varemo)',
    ],
    [
      'ya la lleva otra compu, con su nombre',
      equipo => nota(equipo, 'UNO 5, S.A.', 1, { legajo_de: '../UNO 5' }),
      'Legajo 2026 -UNO 5 (Varemo)',
    ],
    [
      'el año pasado era el único sin nombre, y otra de sus compus puede no saber de la del grupo',
      equipo => {
        nota(equipo, 'Grupo', 1, { ejercicio: '2025', legajo_de: 'Grupo' });
        nota(equipo, 'Uno 6, S.A.', 2, { ejercicio: '2025' });
        return otra;
      },
      'Legajo 2026 (Varemo)',
    ],
    [
      'el año pasado ninguna llevaba nombre',
      equipo =>
        ['Grupo', 'Uno 7, S.A.'].map((una, n) => nota(equipo, una, n, { ejercicio: '2025' })),
      'Legajo 2026 Uno 7, S.A (Varemo)',
    ],
  ];
  for (const [n, [caso, antes, esperado]] of casos.entries()) {
    const equipo = join(casa, `Equipo ${n}`);
    mkdirSync(equipo);
    const auditorias = antes(equipo) === otra ? [{ ...otra, equipo: [equipo] }] : [];
    writeFileSync(vedado, JSON.stringify({ aplicacion: [], auditorias }));
    const guardar = (en = equipo) => {
      const datos = { ...carpetas, equipo: en, empresa: `Uno ${n + 1}, S.A.`, ejercicio: '2026' };
      const args = Object.entries(datos).flatMap(([campo, valor]) => [`--${campo}`, valor]);
      const con = { entorno: { ...entorno, VAREMO_VEDADO_AL_DIA: vedado } };
      const { dicho } = programa('alta.py', ['guardar', ...args, '--confirmada', equipo], con);
      const suya = JSON.parse(
        readFileSync(join(dicho.datos.trabajo, '_control/alta.json'), 'utf8'),
      );
      assert.equal(suya.ejercicios['2026'].carpetas.equipo, en);
      const enElPlugin = python(['-c', CASA, dicho.datos.trabajo]).salida.trim();
      assert.deepEqual([enElPlugin, nombreDelLegajo(suya, '2026')], [esperado, esperado], caso);
    };
    guardar();
    // El que ya se empezó se queda donde está, aunque después llegue otra a esa carpeta.
    const llego = [{ ...otra, equipo: [equipo] }];
    writeFileSync(vedado, JSON.stringify({ aplicacion: [], auditorias: llego }));
    guardar();
    // Ni cambia de nombre si alguien se lo lleva a una carpeta que es sólo de su equipo.
    mkdirSync(`${equipo} aparte`);
    guardar(`${equipo} aparte`);
  }
  // Tampoco a dos de nombre largo, que sólo cambian al principio, les toca el mismo.
  const equipo = join(casa, 'Equipo del grupo');
  nota(equipo, 'Grupo', 1);
  const legajos = ['Norte', 'Sur'].map(cual => {
    const nombre = `Operadora ${cual} de Restaurantes y Servicios Gastronómicos del Bajío, S.A. de C.V.`;
    const suyas = { ...carpetas, equipo, empresa: nombre };
    const { trabajo: suyo } = alta('guardar', { ...suyas, ejercicio: '2026' }).datos;
    // El año que sigue, de la otra todavía no hay nada ahí.
    alta('guardar', { ...suyas, ejercicio: '2027' });
    const { ejercicios } = JSON.parse(readFileSync(join(suyo, '_control/alta.json'), 'utf8'));
    assert.equal(ejercicios['2027'].legajo_de, ejercicios['2026'].legajo_de);
    return python(['-c', CASA, suyo]).salida.trim();
  });
  assert.match(
    legajos[0]!,
    /^Legajo 2026 Operadora Norte de… .*Bajío, S\.A\. de C\.V\. \w{4} \(Varemo\)$/,
  );
  assert.match(legajos[1]!, /^Legajo 2026 Operadora Sur de… /);
});

test('mientras se hace un papel la auditoría no cambia de nombre; después sí, y sigue siendo la misma', () => {
  const guion = `
import json, sys
from pathlib import Path
from expediente import nombre
from fila.turnos import entradas
trabajo = Path(sys.argv[1])
papel = {"estado": "corriendo", "trabajo": str(trabajo), "ejercicio": "2025", "rubro": "500", "papel": "Arqueo"}
papel |= {"id": "1", "llave": "arqueo", "en_fila_desde": ""}
entradas.guardar(papel)
candado = entradas.tomar(papel)
ocupada = nombre.cambiar(trabajo, "Otro", None)
__import__("os").close(candado)
print(json.dumps([ocupada, nombre.cambiar(trabajo, "Otro", None)["cambio"]]))`;
  const fila = join(casa, 'fila');
  const { salida } = python(['-c', guion, trabajo], { entorno: { VAREMO_FILA: fila } });
  assert.deepEqual(JSON.parse(salida), [{ ocupada: true, papeles: ['Arqueo'] }, true]);
  assert.deepEqual([registro().empresa, registro().identidad], ['Otro', '-Añil S.A.']);
  // Quien le agrega un año la escribe como la conocía.
  const { guardado, datos, avisos } = alta('guardar', { ...empresa, ejercicio: '2027' });
  assert.match(avisos.trabajo, /de esta empresa, que ahora se llama “Otro”: /);
  assert.deepEqual([guardado, datos.empresa, registro().empresa], [true, 'Otro', 'Otro']);
});

test('un año se quita de la lista sin tocar sus archivos, y dado de alta otra vez sigue como iba', () => {
  const quitar = (ejercicio: string, ...mas: string[]) =>
    programa('alta.py', ['quitar', '--ejercicio', ejercicio, ...mas, '--json'], { cwd: trabajo })
      .dicho;
  const antes = registro();
  assert.deepEqual(quitar('2027', '--trabaja'), { ocupada: true });
  assert.deepEqual(registro(), antes);
  assert.deepEqual(quitar('2027'), { entera: false });
  assert.deepEqual(Object.keys(registro().ejercicios), ['2025', '2026']);
  const vedado = () => programa('alta.py', ['vedado', '--para', 'coordinador'], { cwd: trabajo });
  assert.deepEqual(vedado().dicho, Object.values(carpetas), 'siguen siendo ajenas');

  assert.equal(alta('guardar', { ...empresa, ejercicio: '2027' }).guardado, true);
  assert.equal(registro().ejercicios['2027'].desde, antes.ejercicios['2027'].desde);
  assert.deepEqual(registro().fuera, {});
  // Quien después se une a la de su equipo no le cambia quién la firma.
  quitar('2027');
  const equipo = join(casa, 'El de todos');
  mkdirSync(equipo, { recursive: true });
  alta('guardar', { ...empresa, ejercicio: '2027', equipo });
  assert.notEqual(registro().ejercicios['2027'].desde, antes.ejercicios['2027'].desde);

  for (const ejercicio of ['2026', '2027']) quitar(ejercicio);
  assert.deepEqual(quitar('2025'), { entera: true }, 'con su último año sale toda');
  assert.deepEqual(Object.keys(registro().ejercicios), ['2025']);
  for (const ejercicio of ['2026', '2027']) alta('guardar', { ...empresa, ejercicio });
});

test('a la carpeta de trabajo que se movió sola la sigue lo que se bajó del SAT, de todos sus años', () => {
  const suya = { ...empresa, empresa: 'Mudada' };
  const [antes, ahora, otra] = ['Mudada', 'Otro lugar/Mudada', 'Copia/Mudada'].map(una =>
    join(casa, una),
  );
  for (const ejercicio of ['2025', '2026']) {
    alta('guardar', { ...suya, ejercicio, trabajo: antes! });
    mkdirSync(join(`${antes} (espejos)`, ejercicio, 'sat'), { recursive: true });
  }
  const bajado = (de: string) =>
    ['2025', '2026'].filter(ano => existsSync(join(`${de} (espejos)`, ano, 'sat')));

  // Una copia de ella no se lleva lo de la que sigue en su lugar.
  cpSync(antes!, otra!, { recursive: true });
  assert.equal(alta('guardar', { ...suya, trabajo: otra! }).guardado, true);
  assert.deepEqual([bajado(antes!), bajado(otra!)], [['2025', '2026'], []]);

  mkdirSync(join(casa, 'Otro lugar'));
  renameSync(antes!, ahora!);
  assert.equal(alta('guardar', { ...suya, trabajo: ahora! }).guardado, true);
  assert.deepEqual([bajado(antes!), bajado(ahora!)], [[], ['2025', '2026']]);
  const { ejercicios } = JSON.parse(readFileSync(join(ahora!, '_control/alta.json'), 'utf8'));
  assert.equal(ejercicios['2026'].espejos.cliente, join(`${ahora} (espejos)`, '2026', 'cliente'));

  // De un año cerrado ya no se eligen carpetas: si se guarda con sus copias, sus fuentes se hallan junto a ella.
  const guardada = join(casa, 'Copia/Archivada');
  mkdirSync(join(`${ahora} (espejos)`, '2025/cliente/archivos/Balanzas'), { recursive: true });
  for (const fin of ['', ' (espejos)']) renameSync(ahora + fin, guardada + fin);
  const guion = `import sys; from pathlib import Path; from papeles.hechura.fuentes import la_copia
print(la_copia(Path(sys.argv[1]), "2025", "cliente/Balanzas").exists())`;
  assert.equal(python(['-c', guion, guardada]).salida.trim(), 'True');
});

test('las carpetas que se movieron juntas se vuelven a elegir una por una', () => {
  const nuevas = { cliente: join(casa, 'Cliente movido'), equipo: join(casa, 'Equipo movido') };
  for (const carpeta of Object.values(nuevas)) mkdirSync(carpeta);
  const perdidas = { cliente: join(casa, 'se fue'), equipo: join(casa, 'se fue también') };
  const datos = { empresa: 'Norte', ejercicio: '2026', ...perdidas, cliente: nuevas.cliente };
  assert.deepEqual(Object.keys(alta('guardar', datos).errores), ['equipo']);
  assert.equal(alta('guardar', { ...datos, cambia: 'cliente' }).guardado, true);
  const otra = { ...datos, ...nuevas, cambia: 'equipo' };
  assert.equal(alta('guardar', otra).guardado, true);
  const sinElla = { ...otra, equipo: perdidas.equipo };
  assert.deepEqual(Object.keys(alta('guardar', sinElla).errores), ['equipo']);
});

test('si el disco de una que ya se lleva no está, se pide conectarlo y no otro lugar', () => {
  const lista = join(casa, 'conocidas.json');
  const sinDisco = join(casa, 'sin disco');
  const norte = join(sinDisco, 'Norte');
  symlinkSync(join(casa, 'desconectado'), sinDisco);
  writeFileSync(
    lista,
    JSON.stringify({
      aplicacion: [],
      auditorias: [{ trabajo: norte, propias: [norte], carpetas: [] }],
    }),
  );
  const guardar = (trabajo: string) => {
    const datos = { ...carpetas, empresa: 'Norte', ejercicio: '2026', trabajo };
    const args = Object.entries(datos).flatMap(([campo, valor]) => [`--${campo}`, valor]);
    const con = { entorno: { ...entorno, VAREMO_VEDADO_AL_DIA: lista } };
    const { errores, listo, guardado } = programa('alta.py', ['guardar', ...args], con).dicho;
    return [/conecta su disco/.test(errores.trabajo), listo, guardado];
  };
  assert.deepEqual(guardar(norte), [true, true, false]);
  assert.deepEqual(guardar(join(sinDisco, 'Sur')), [false, false, false]);
});

test('si desaparece un alta, o se daña lo que la aplicación guarda aparte de ella, la auditoría sigue y se repone', () => {
  const [cwd, llaves] = [carpetaPasajera(), carpetaPasajera()];
  const entorno = { VAREMO_SELLOS: join(llaves, 'sellos.json') };
  writeFileSync(entorno.VAREMO_SELLOS, JSON.stringify({ llaves: [LLAVE] }));
  mkdirSync(join(cwd, '_control'));
  const ejercicios = { 2026: {} };
  const suya = join(cwd, '_control/alta.json');
  writeFileSync(suya, JSON.stringify({ empresa: 'Añil', ejercicios }));
  const asentar = () => programa('sellos.py', ['asentar'], { cwd, entorno }).falla;
  assert.equal(asentar(), null);
  const suyos = join(llaves, 'sellos');
  const guardado = join(suyos, readdirSync(suyos).find(uno => uno.endsWith('alta.json'))!);
  for (const danado of [readFileSync(guardado).subarray(0, 20), '[]']) {
    writeFileSync(guardado, danado);
    assert.equal(asentar(), null);
    assert.equal(JSON.parse(readFileSync(guardado, 'utf8')).empresa, 'Añil');
  }
  // El dañado se pone aparte: no queda en lugar del de antes del último cambio.
  const deAntes = join(cwd, '_control/anteriores/alta.json');
  const decia = readFileSync(deAntes, 'utf8');
  writeFileSync(suya, '{"empresa": ');
  assert.equal(asentar(), null);
  assert.equal(readFileSync(deAntes, 'utf8'), decia);
  assert.equal(JSON.parse(readFileSync(suya, 'utf8')).empresa, 'Añil');
  rmSync(suya);
  // Ahí no empieza la de otra empresa, que se quedaría con lo de ésta.
  const otra = { ...carpetas, empresa: 'Bruma', ejercicio: '2026', trabajo: cwd };
  assert.match(alta('guardar', otra).errores.trabajo, /elige otra/);
  // Ni es la carpeta del cliente de nadie.
  const conLaSuya = alta('guardar', { ...otra, trabajo: join(casa, 'Bruma'), cliente: cwd });
  assert.match(conLaSuya.errores.cliente, /trabaja Varemo una auditoría/);
  assert.equal(asentar(), null);
  assert.equal(JSON.parse(readFileSync(suya, 'utf8')).empresa, 'Añil');
});

test('dos discos que toman la misma letra: cada auditoría abre con lo suyo, y lo conserva al regresar', () => {
  const [discos, llaves] = [carpetaPasajera(), carpetaPasajera()];
  const entorno = { VAREMO_SELLOS: join(llaves, 'sellos.json') };
  writeFileSync(entorno.VAREMO_SELLOS, JSON.stringify({ llaves: [LLAVE] }));
  const cwd = join(discos, 'E', 'Varemo');
  const suya = join(cwd, '_control/alta.json');
  const abrir = () => {
    assert.equal(programa('sellos.py', ['asentar'], { cwd, entorno }).falla, null);
    return JSON.parse(readFileSync(suya, 'utf8')).empresa;
  };
  const sellados = () => readdirSync(join(llaves, 'sellos')).length;
  const quitar = (disco: string) => renameSync(join(discos, 'E'), join(discos, disco));
  // Cobre viene de una compu con otra llave.
  const deOtra = { VAREMO_SELLOS: join(carpetaPasajera(), 'sellos.json') };
  writeFileSync(deOtra.VAREMO_SELLOS, JSON.stringify({ llaves: ['ab'.repeat(32)] }));
  for (const empresa of ['Añil', 'Bruma', 'Cobre']) {
    mkdirSync(join(cwd, '_control'), { recursive: true });
    writeFileSync(suya, JSON.stringify({ empresa, identidad: empresa, ejercicios: { 2026: {} } }));
    // Las demás se abrieron antes en otro lugar: ya traen su sello.
    if (empresa !== 'Añil') {
      const donde = join(discos, 'Bruma aparte');
      renameSync(join(discos, 'E'), donde);
      const fuera = {
        cwd: join(donde, 'Varemo'),
        entorno: empresa === 'Cobre' ? deOtra : entorno,
      };
      assert.equal(programa('sellos.py', ['asentar'], fuera).falla, null);
      renameSync(donde, join(discos, 'E'));
    }
    assert.equal(abrir(), empresa);
    quitar(empresa);
  }
  const antes = sellados();
  renameSync(join(discos, 'Añil'), join(discos, 'E'));
  assert.deepEqual([abrir(), sellados()], ['Añil', antes]);
});

test('la de otro disco que sólo se leyó, sin abrirla, no le deja lo que ahí se decidió a la que regresa', () => {
  const [discos, llaves] = [carpetaPasajera(), carpetaPasajera()];
  const entorno = { VAREMO_SELLOS: join(llaves, 'sellos.json') };
  writeFileSync(entorno.VAREMO_SELLOS, JSON.stringify({ llaves: [LLAVE] }));
  const [letra, ...lugares] = ['E', 'Añil', 'Bruma'].map(disco => join(discos, disco));
  const en = (cwd: string, que: string) =>
    python(
      [
        '-c',
        `from pathlib import Path; from expediente import alta, sellos; t = Path.cwd(); ${que}`,
      ],
      { cwd, entorno },
    ).salida.trim();
  const leer = 'print(*(una["que"]["de"] for una in sellos.buenos(t)))';
  const decidir = (cwd: string, de: string) => {
    mkdirSync(join(cwd, '_control'), { recursive: true });
    const suya = { empresa: de, identidad: de, ejercicios: { 2026: {} } };
    writeFileSync(join(cwd, '_control/alta.json'), JSON.stringify(suya));
    en(cwd, `alta.ALTA.adoptar(t); sellos.solo(t, "prueba", {"de": "${de}"})`);
  };
  decidir(letra!, 'Añil');
  renameSync(letra!, lugares[0]!);
  decidir(lugares[1]!, 'Bruma');
  renameSync(lugares[1]!, letra!);
  assert.equal(en(letra!, leer), 'Bruma');
  renameSync(letra!, lugares[1]!);
  renameSync(lugares[0]!, letra!);
  assert.equal(en(letra!, leer), 'Añil');
});
