import assert from 'node:assert/strict';
import {
  existsSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { programa, python } from '../de-prueba.ts';

const ficha = (texto: string, mas = {}) => ({ seccion: 5, operacion: 'agregar', texto, ...mas });

test('lo que la persona acepta queda en la ficha una sola vez, y lo que se quita se va de ahí', () => {
  const cwd = carpetaPasajera();
  const control = join(cwd, '_control');
  mkdirSync(control);
  writeFileSync(join(control, 'alta.json'), '{"empresa":"Muestra","ejercicios":{"2026":{}}}');
  const preguntas = [
    { tipo: 'ficha', ficha: ficha('El banco manda dos estados', { papel: 'Bancos' }) },
    {
      tipo: 'ficha',
      ficha: ficha('dos estados y uno más', { operacion: 'cambiar', antes: 'dos estados' }),
    },
    { tipo: 'si_no', titulo: 'Confirmar' },
    { tipo: 'aviso', correccion: 'C2', que: 'Quitar la estimación', aviso: { tipo: 'norma' } },
  ].map((p, i) => ({ id: `Q${i + 1}`, estado: 'abierta', ...p }));
  writeFileSync(join(control, 'preguntas.json'), JSON.stringify({ preguntas }));
  const correcciones = [1, 2].map(n => ({ id: `C${n}`, estado: 'aviso' }));
  writeFileSync(join(control, 'correcciones.json'), JSON.stringify({ correcciones }));
  const correr = (accion: string, id: string, args: string[] = [], entorno = {}) =>
    programa('preguntas.py', [accion, '--id', id, ...args], { cwd, entorno });
  const contestar = (id: string, eleccion: string, entorno = {}) =>
    correr('contestar', id, ['--eleccion', eleccion, '--quien=Ana', '--texto=-5,000'], entorno);
  const enLaFicha = () => readFileSync(join(cwd, 'EMPRESA_Muestra.md'), 'utf8');

  assert.match(contestar('Q1', 'si', { VAREMO_VEDADO: '[]' }).falla!, /lo contesta una persona/);
  assert.equal(
    contestar('Q1', 'si').dicho.visible,
    'Sí, agrégalo a la ficha (sección 5, “Bancos”).',
  );
  assert.match(contestar('Q1', 'no').falla!, /^Ya lo había contestado Ana: “Sí, agrégalo/);
  contestar('Q2', 'si');
  assert.match(
    enLaFicha(),
    /## 5\. Trampas de la empresa\n\n- \*\*Bancos\*\*: El banco manda dos estados y uno más\n/,
  );
  assert.match(contestar('Q3', 'asi').falla!, /no le corresponde/);
  assert.equal(contestar('Q3', 'no').dicho.mensaje, '[Q3] Ana contestó: Confirmar: no. -5,000');

  const seQueda = 'Me quedo con lo que dice la norma: la retiro.';
  assert.equal(contestar('Q4', 'asi').dicho.visible, seQueda);
  // Lo mataron antes de anotar la respuesta, con lo demás ya cambiado: la siguiente vez no lo cambia otra vez.
  const [dicho, enPreguntas] = [enLaFicha(), join(control, 'preguntas.json')];
  const anotadas = readFileSync(enPreguntas);
  writeFileSync(enPreguntas, JSON.stringify({ ...JSON.parse(String(anotadas)), preguntas }));
  assert.equal(contestar('Q2', 'si').falla, null);
  assert.match(contestar('Q4', 'asi').dicho.mensaje, /\nEs de C2, “Quitar la estimación”/);
  assert.equal(enLaFicha(), dicho);
  writeFileSync(enPreguntas, anotadas);
  const quedaron = JSON.parse(
    readFileSync(join(control, 'correcciones.json'), 'utf8'),
  ).correcciones;
  assert.deepEqual(
    quedaron.map((c: { estado: string }) => c.estado),
    ['aviso', 'retirada'],
  );

  assert.match(correr('pedir_quitar', 'Q2', ['--quien', 'Ana']).dicho.mensaje, /^\[Q2\]/);
  correr('quitar', 'Q2');
  correr('pedir_quitar', 'Q1', ['--quien', 'Ana']);
  assert.match(enLaFicha(), /dos estados/);
  correr('quitar', 'Q1');
  assert.doesNotMatch(enLaFicha(), /estados/);
  // Lo cortaron después de quitarlo de la ficha y antes de anotarlo: la siguiente vez acaba.
  const archivo = join(control, 'preguntas.json');
  const cortar = (quitando: boolean) => {
    const dicho = JSON.parse(readFileSync(archivo, 'utf8'));
    const cambios = { estado: 'contestada', por_quitar: { quien: 'Ana', quitando } };
    Object.assign(dicho.preguntas[0], cambios);
    writeFileSync(archivo, JSON.stringify(dicho));
    return correr('quitar', 'Q1').falla;
  };
  assert.match(cortar(false)!, /ya no está escrito así/);
  // El asistente lo quitó a mano, como se le dijo.
  assert.equal(correr('quitar', 'Q1').falla, null);
  assert.equal(cortar(true), null);
});

test('lo que se da por quitado de la ficha ya no está en ella, como quiera que haya quedado escrita', () => {
  const cwd = carpetaPasajera();
  mkdirSync(join(cwd, '_control'));
  writeFileSync(join(cwd, '_control', 'alta.json'), '{"empresa":"Muestra"}');
  const cambio = { operacion: 'cambiar', antes: 'Uno al mes.\n- En papel.' };
  const archivo = join(cwd, '_control', 'preguntas.json');
  const dejar = (pregunta: object) => {
    const antes = existsSync(archivo) ? JSON.parse(readFileSync(archivo, 'utf8')) : {};
    writeFileSync(archivo, JSON.stringify({ ...antes, preguntas: [pregunta] }));
  };
  for (const [escrita, suya, queda] of [
    // Sin salto al final, y con los de Windows.
    ['- Otra\n- Dos estados', ficha('Dos estados'), '- Otra\n'],
    ['- Dos estados\r\n- Otra\r\n', ficha('Dos estados'), '- Otra\r\n'],
    // Un cambio de varios párrafos entró en un solo renglón.
    ['- Uno al mes. Y otro.\n', ficha('Uno al mes.\n\nY otro.', cambio), `- ${cambio.antes}\n`],
  ] as const) {
    writeFileSync(join(cwd, 'EMPRESA_Muestra.md'), escrita);
    const pregunta = { id: 'Q1', estado: 'contestada', ficha: suya, por_quitar: { quien: 'Ana' } };
    dejar(pregunta);
    assert.equal(programa('preguntas.py', ['quitar', '--id=Q1'], { cwd }).falla, null);
    assert.equal(readFileSync(join(cwd, 'EMPRESA_Muestra.md'), 'utf8'), queda);
  }
  // Si la ficha no se deja leer, ahí sigue: por más que se pida no se da por quitado.
  const pregunta = { id: 'Q1', ficha: ficha('Dos estados'), por_quitar: { quien: 'Ana' } };
  dejar(pregunta);
  rmSync(join(cwd, 'EMPRESA_Muestra.md'));
  symlinkSync(join(cwd, 'otra.md'), join(cwd, 'EMPRESA_Muestra.md'));
  writeFileSync(join(cwd, 'otra.md'), '- Dos estados\n');
  for (const _ of [1, 2])
    assert.match(programa('preguntas.py', ['quitar', '--id=Q1'], { cwd }).falla!, /es una liga/);
});

test('al deshacer un cambio de domicilio, la empresa vuelve a ser de su estado de antes', () => {
  const cwd = carpetaPasajera();
  mkdirSync(join(cwd, '_control'));
  const alta = join(cwd, '_control', 'alta.json');
  writeFileSync(alta, '{"empresa":"Muestra","ejercicios":{"2026":{}}}');
  writeFileSync(join(cwd, 'EMPRESA_Muestra.md'), '| Domicilio | Zapopan, Jalisco |\n');
  const cambio = { operacion: 'cambiar', que: 'Domicilio', antes: 'Zapopan, Jalisco' };
  const preguntas = [
    { id: 'Q1', tipo: 'ficha', estado: 'abierta', ficha: ficha('León, Guanajuato', cambio) },
  ];
  writeFileSync(join(cwd, '_control', 'preguntas.json'), JSON.stringify({ preguntas }));
  const estados = [
    ['contestar', '--eleccion=si', '--quien=Ana'],
    ['pedir_quitar', '--quien=Ana'],
    ['quitar'],
  ].map(([accion, ...args]) => {
    assert.equal(programa('preguntas.py', [accion!, '--id=Q1', ...args], { cwd }).falla, null);
    return JSON.parse(readFileSync(alta, 'utf8')).entidad;
  });
  assert.deepEqual(estados, ['guanajuato', 'guanajuato', 'jalisco']);
});

test('el estado de la empresa es el de su domicilio fiscal, se corrija como se corrija', () => {
  const cwd = carpetaPasajera();
  mkdirSync(join(cwd, '_control'));
  writeFileSync(join(cwd, '_control', 'alta.json'), '{"empresa":"Muestra","ejercicios":{}}');
  const guion = `
import json, sys
from pathlib import Path
from expediente import alta, ficha
for una in json.load(sys.stdin):
    ficha.anotar(Path("."), {"seccion": 1, **una})
    print(alta.leer(Path(".")).get("entidad"))`;
  const entrada = [
    { texto: 'Es de un grupo' },
    { que: 'Domicilio fiscal', texto: 'Av. Uno 100, León, Guanajuato' },
    { que: 'Domicilio de la bodega', texto: 'Apodaca, Nuevo León' },
    { que: 'Domicilio fiscal', operacion: 'cambiar', antes: 'Av. Uno', texto: 'Calle Sonora' },
    { operacion: 'cambiar', antes: 'León, Guanajuato', texto: 'Mérida, Yucatán' },
    // Sin decir su estado tampoco es el de la bodega.
    { operacion: 'cambiar', antes: 'Sonora 100, Mérida, Yucatán', texto: 'Uno, Mérida' },
  ];
  const { salida } = python(['-c', guion], { cwd, entrada });
  assert.equal(salida.trim(), 'None\nguanajuato\nguanajuato\nguanajuato\nyucatan\nNone');
  // Cada dato queda en la tabla aunque antes haya entrado otra cosa.
  assert.match(
    readFileSync(join(cwd, 'EMPRESA_Muestra.md'), 'utf8'),
    /\| Razón social .+\n\| Domicilio fiscal .+\n\| Domicilio de la bodega .+\n\n- Es de un grupo\n\n## 2/,
  );
});

test('la materialidad la decide una persona en la tarjeta que deja su recomendación, también la de antes', () => {
  const cwd = carpetaPasajera();
  const control = join(cwd, '_control');
  mkdirSync(control);
  const escribir = (nombre: string, dicho: object) =>
    writeFileSync(join(control, nombre), JSON.stringify(dicho));
  const leer = (nombre: string) => JSON.parse(readFileSync(join(control, nombre), 'utf8'));
  escribir('alta.json', { empresa: 'Muestra', ejercicios: { 2026: {} } });
  escribir('avance.json', { version: 1, ejercicios: { 2026: { rubros: [], papeles: [] } } });
  const cifras = { global: 900, ejecucion: 600, trivial: 40 };
  const recomendada = { ...cifras, fecha: '2026-10-09T18:00:00.000Z', base: 'Ventas' };
  const dato = { version: 1, pendientes: [], materialidades: {} };
  escribir('pendientes.json', { ...dato, materialidades_recomendadas: { 2026: recomendada } });
  programa('sellos.py', ['recibir'], { cwd });
  programa('limpiezas.py', ['correr', '--trabajo', cwd, '--version=1']);
  const recomendar = (cuanto: number) => {
    const args = [`--global=${cuanto}`, '--ejecucion=600', '--trivial=40', '--base=Activos'];
    assert.equal(programa('pendientes.py', ['materialidad', ...args], { cwd }).falla, null);
  };
  const contestar = (id: string, eleccion: string) =>
    programa('preguntas.py', ['contestar', `--id=${id}`, `--eleccion=${eleccion}`, ...quien], {
      cwd,
    });
  const quien = ['--quien=Ana', '--texto=Mejor 800'];
  assert.equal(contestar('Q1', 'otra').falla, null);
  recomendar(800);
  recomendar(700);
  assert.match(contestar('Q2', 'asi').falla!, /no espera respuesta: ya se recomienda otra/);
  // De la que se decida depende quién decide lo que choca con un aviso: su tarjeta dice quién.
  const entrada = { origen: 'papel', que: 'Subir la estimación', quien: 'Luis', tipo: 'norma' };
  const choca = { ...entrada, por_que: 'Pide otra cosa.', fuente: 'NIF C-3', monto: 30 };
  programa('correcciones.py', ['avisar', '--desde=-'], { cwd, entrada: choca });
  const loDecide = () => leer('preguntas.json').preguntas.at(-1).decide;
  assert.equal(loDecide(), 'socio');
  assert.match(contestar('Q3', 'asi').dicho.mensaje, /Ya quedó anotada/);
  assert.equal(loDecide(), 'encargado');
  const { desde, ...dicha } = leer('pendientes.json').materialidades[2026];
  assert.deepEqual(dicha, { ...cifras, global: 700, base: 'Activos', quien: 'Ana' });
  // Lo que alguien escriba encima no es lo que se decidió.
  const escrito = leer('pendientes.json');
  escribir('pendientes.json', { ...escrito, materialidades: { 2026: { ...dicha, global: 9e6 } } });
  programa('sellos.py', ['asentar'], { cwd });
  assert.deepEqual(leer('pendientes.json').materialidades[2026], { desde, ...dicha });

  // Con papeles ya hechos, una menor pregunta si alcanzan; si se arrepienten, ya no, y la siguiente vez otra vez.
  const hecho = { rubro: '500', nombre: 'Bancos', estado: 'revisado', corrida: 'x' };
  escribir('avance.json', { version: 1, ejercicios: { 2026: { rubros: [], papeles: [hecho] } } });
  const comoVan = [650, 640, 700, 650].map((cuanto, i) => {
    recomendar(cuanto);
    assert.equal(contestar(`Q${i + 5}`, 'asi').falla, null);
    return leer('pendientes.json').pendientes.map((p: { estado: string }) => p.estado);
  });
  assert.deepEqual(comoVan, [['abierta'], ['abierta'], ['resuelta'], ['resuelta', 'abierta']]);
  assert.match(
    leer('pendientes.json').pendientes[0].observado,
    /^Cuando cambió, un papel ya estaba hecho o empezado con otra: \$700 la global, .+ La de hoy: \$640 la global/,
  );
  // También si la decidieron en otra compu de la auditoría.
  const guion = `
import sys
from pathlib import Path
from equipo.en_comun import materialidad
casa = Path(sys.argv[1])
antes, _ = materialidad.leer(casa, "2026")[materialidad.DECIDIDA]
mayor = {**antes, "global": 900, "desde": "2026-12-09T18:00:00.000Z"}
materialidad.poner(casa, "2026", {materialidad.DECIDIDA: (antes, mayor)})
materialidad.poner(casa, "2026", {materialidad.DECIDIDA: (mayor, {**antes, "desde": "2099-12-10T18:00:00.000Z"})})
# La que se recomienda después se decide, aunque el reloj de allá vaya adelante.
from expediente.materialidad import por_decidir, recomendar
recomendar(casa, "2026", {"global": 800, "ejecucion": 600, "trivial": 40}, "Ventas")
print(por_decidir(casa, "2026")["global"])`;
  assert.equal(python(['-c', guion, cwd]).salida, '800\n');
  assert.deepEqual(
    leer('pendientes.json').pendientes.map((p: { estado: string }) => p.estado),
    ['resuelta', 'resuelta', 'abierta'],
  );
  // Mientras nadie la decide, los papeles se hacen con la que se recomienda: también ésa puede bajar.
  const sinDecidir = `
import json, sys
from pathlib import Path
from expediente import avance, materialidad, pendientes
casa = Path(sys.argv[1])
for ano, estado in (("2027", "listo"), ("2028", "elaborando"), ("2029", "en_fila")):
    with avance.cambiar(casa, ano) as del_ano:
        del_ano["papeles"].append({"rubro": "500", "nombre": "Bancos", "estado": estado, "corrida": "y"})
    for cuanto in (900, 950, 700):
        cifras = {"global": cuanto, "ejecucion": 600, "trivial": 40}
        materialidad.recomendar(casa, ano, cifras, "Ventas")
        print(estado, cuanto, *(p["estado"] for p in pendientes.PENDIENTES.todas(casa) if p["ejercicio"] == ano))`;
  assert.deepEqual(python(['-c', sinDecidir, cwd]).salida.match(/.+abierta/g), [
    'listo 700 abierta',
    'elaborando 700 abierta',
  ]);
});

test('si algo corta la decisión de una materialidad menor, al contestar otra vez se pregunta si alcanza lo ya hecho', () => {
  const guion = `
import json, sys
from pathlib import Path
from expediente import avance, materialidad, registro
from expediente.pendientes import PENDIENTES
escribir = registro.escribir
def decide(casa, cuanto, hasta=99):
    van = iter(range(hasta))
    registro.escribir = lambda *que: escribir(*que) if next(van, None) is not None else 1 / 0
    try:
        materialidad.decidir(casa, "2026", {"global": cuanto, "ejecucion": 600, "trivial": 40}, "Ana")
    except ZeroDivisionError:
        pass
    registro.escribir = escribir
for hasta in range(4):
    casa = Path(sys.argv[1], str(hasta))
    Path(casa, "_control").mkdir(parents=True)
    with avance.cambiar(casa, "2026") as del_ano:
        del_ano["papeles"].append({"rubro": "500", "nombre": "Bancos", "estado": "listo", "corrida": "y"})
    for cuanto in (900, 700):
        materialidad.recomendar(casa, "2026", {"global": cuanto, "ejecucion": 600, "trivial": 40}, "Ventas")
        decide(casa, cuanto, 99 if cuanto == 900 else hasta)
    decide(casa, 700)
    print([(uno["estado"], uno["hecho_con"]["global"]) for uno in PENDIENTES.todas(casa)])`;
  const { salida } = python(['-c', guion, carpetaPasajera()]);
  assert.equal(salida, "[('abierta', 900)]\n".repeat(4));
});

test('la materialidad de un año cerrado no se decide, aunque su tarjeta siga en el chat', () => {
  const cwd = carpetaPasajera();
  mkdirSync(join(cwd, '_control'));
  const escribir = (nombre: string, dicho: object) =>
    writeFileSync(join(cwd, '_control', nombre), JSON.stringify(dicho));
  escribir('alta.json', { empresa: 'Muestra', ejercicios: { 2025: {}, 2026: {} } });
  const papel = { rubro: '500', nombre: 'Bancos', estado: 'espera', pregunta: 'Q2' };
  const legajo = { cerrado: '2026-05-20T18:00:00.000Z' };
  const cerrado = { rubros: [], papeles: [papel], legajo };
  escribir('avance.json', { version: 1, ejercicios: { 2025: cerrado } });
  const cifras = { global: 900, ejecucion: 600, trivial: 40 };
  const dato = { version: 1, pendientes: [], materialidades: {} };
  escribir('pendientes.json', { ...dato, materialidades_recomendadas: { 2025: cifras } });
  const suya = { tipo: 'eleccion', materialidad: { ejercicio: '2025', ...cifras } };
  const detiene = { ejercicio: '2025', rubro: '500', papel: 'Bancos' };
  const preguntas = [suya, { tipo: 'eleccion', titulo: 'Base', detiene }];
  escribir('preguntas.json', {
    preguntas: preguntas.map((una, i) => ({ id: `Q${i + 1}`, estado: 'abierta', ...una })),
  });
  const args = ['contestar', '--id=Q1', '--eleccion=asi', '--quien=Ana'];
  assert.match(programa('preguntas.py', args, { cwd }).falla!, /legajo .*ya se cerró/);
  // Ni lo que se conteste de uno de sus papeles lo vuelve a poner por hacer.
  args[1] = '--id=Q2';
  assert.doesNotMatch(programa('preguntas.py', args, { cwd }).dicho.mensaje, /hazlo/);
});

test('un clic que se repite recibe lo mismo; la respuesta de otra pantalla no cuenta', () => {
  const cwd = carpetaPasajera();
  const control = join(cwd, '_control');
  mkdirSync(control);
  writeFileSync(join(control, 'alta.json'), '{"empresa":"Muestra","ejercicios":{"2026":{}}}');
  const preguntas = [{ id: 'Q1', estado: 'abierta', tipo: 'eleccion', titulo: 'Base' }];
  writeFileSync(join(control, 'preguntas.json'), JSON.stringify({ preguntas }));
  const contestar = (vez: string) =>
    programa(
      'preguntas.py',
      ['contestar', '--id=Q1', '--eleccion=otra', '--quien=Ana', '--texto=a\n\nb', `--vez=${vez}`],
      { cwd },
    );
  const primera = contestar('uno').dicho;
  assert.equal(primera.mensaje, '[Q1] Ana contestó: Base: a\n\nb');
  assert.deepEqual(contestar('uno').dicho, primera);
  assert.match(contestar('dos').falla!, /^Ya lo había contestado Ana/);
  assert.equal(
    readFileSync(join(control, 'decisiones.jsonl'), 'utf8').trim().split('\n').length,
    1,
  );
});

test('un papel espera a que se contesten todas sus preguntas, y quien lo hace recibe las respuestas', () => {
  const cwd = carpetaPasajera();
  const control = join(cwd, '_control');
  mkdirSync(control);
  writeFileSync(join(control, 'alta.json'), '{"empresa":"Muestra","ejercicios":{"2026":{}}}');
  const papel = { rubro: '500', nombre: 'Bancos', estado: 'pendiente' };
  const ejercicios = { 2026: { rubros: [], papeles: [papel] } };
  writeFileSync(join(control, 'avance.json'), JSON.stringify({ version: 1, ejercicios }));
  const enQueVa = () => {
    const { ejercicios } = JSON.parse(readFileSync(join(control, 'avance.json'), 'utf8'));
    const { estado, nota } = ejercicios['2026'].papeles[0];
    return [estado, nota];
  };
  const una = { tipo: 'si_no', titulo: 'Cuentas', pregunta: '¿Confirmo las dos?', papel: 'bancos' };
  const preguntar = (...suyas: object[]) =>
    python(
      [
        '-c',
        `import json, sys
from pathlib import Path
from expediente.preguntas import preguntar
preguntar(Path(sys.argv[1]), json.load(sys.stdin))`,
        cwd,
      ],
      { entrada: suyas.map(suya => ({ ...una, ...suya, rubro: '500' })) },
    );
  preguntar({}, { titulo: 'Corte' });
  assert.deepEqual(enQueVa(), ['espera', 'Falta la decisión sobre “Cuentas” (Q1).']);
  const contestar = (id: string, eleccion = 'si', ...mas: string[]) =>
    programa(
      'preguntas.py',
      ['contestar', `--id=${id}`, `--eleccion=${eleccion}`, '--quien=Ana', '--vez=1', ...mas],
      {
        cwd,
      },
    ).dicho.mensaje;
  // La pudo preguntar quien hace el papel: el asistente del chat no sabría a qué dijeron que sí.
  assert.equal(contestar('Q2'), '[Q2] Ana contestó: Corte: sí.\nSe preguntó: “¿Confirmo las dos?”');
  assert.equal(enQueVa()[0], 'espera');
  // Si un momento no se puede leer en qué va el papel, no queda contestada: se quedaría esperando para siempre.
  const [enAvance, aparte] = [join(control, 'avance.json'), join(cwd, 'avance.json')];
  renameSync(enAvance, aparte);
  mkdirSync(enAvance);
  assert.throws(() => contestar('Q1'));
  rmSync(enAvance, { recursive: true });
  renameSync(aparte, enAvance);
  const dicho = contestar('Q1');
  // Con `a_mano` entra a la fila de aquí aunque en el reparto le toque a alguien más, que no recibiría lo contestado.
  assert.match(
    dicho,
    /\nEl papel “Bancos” del rubro 500 ya no espera ninguna respuesta: hazlo, con `a_mano`\.$/,
  );
  assert.deepEqual(enQueVa(), ['pendiente', undefined]);
  // Si no se supo que quedó, se vuelve a decir igual.
  assert.equal(contestar('Q1'), dicho);
  const encargoDe = (ano: string) =>
    python(
      [
        '-c',
        `import sys
from papeles.hechura.encargo import escribir
print(escribir({"trabajo": sys.argv[1], "ejercicio": sys.argv[2], "id": "x", "rubro": "500", "papel": "Bancos"}))`,
        cwd,
        ano,
      ],
      { cwd },
    ).salida;
  assert.match(encargoDe('2026'), /- ¿Confirmo las dos\? Ana: Corte: sí\./);
  // Cambió de opinión: lo de antes ya no le llega a quien lo hace.
  preguntar({ titulo: 'Corte' });
  assert.equal(enQueVa()[0], 'espera');
  contestar('Q3', 'no');
  assert.deepEqual(encargoDe('2026').match(/Ana: .*/g), ['Ana: Cuentas: sí.', 'Ana: Corte: no.']);

  // En «Platicarlo» cabe una duda: con ella todavía no se hace.
  const conDuda = { tipo: 'eleccion', recomendacion: 'Los más grandes' };
  preguntar({ ...conDuda, titulo: 'Gastos' });
  assert.match(
    contestar('Q4', 'otra', '--texto=¿Cuánto tardas?'),
    /Si es una duda, no ha decidido: .*\nSólo si con eso quedó decidido: El papel “Bancos”/,
  );
  assert.match(encargoDe('2026'), /Ana no escogió lo recomendado, y dijo: “.*¿Cuánto tardas\?”/);

  // “Así” es lo que se recomendaba, también para los demás papeles si no dice de cuál es.
  preguntar({ ...conDuda, titulo: 'Muestra', papel: undefined });
  contestar('Q5', 'asi');
  assert.match(encargoDe('2026'), /- ¿Confirmo las dos\? Ana: Los más grandes/);

  // El mismo papel del año que sigue no hereda sus respuestas.
  const dos = { empresa: 'Muestra', ejercicios: { 2026: {}, 2027: {} } };
  writeFileSync(join(control, 'alta.json'), JSON.stringify(dos));
  // Se contesta mientras se ve 2027: el asistente sabe de cuál es.
  assert.match(contestar('Q2'), /Es del ejercicio 2026, .*\(--ejercicio 2026\)\.$/);
  const delSiguiente = encargoDe('2027');
  assert.match(delSiguiente, /Ejercicio: 2027/);
  assert.doesNotMatch(delSiguiente, /Ana/);
});

test('lo que alguien pidió corregir de la ficha espera al asistente, y acaba', () => {
  const cwd = carpetaPasajera();
  mkdirSync(join(cwd, '_control'));
  writeFileSync(join(cwd, '_control/alta.json'), '{"empresa":"M","ejercicios":{"2026":{}}}');
  const suya = { id: 'Q1', tipo: 'agregada', estado: 'agregada', ficha: ficha('Dos bancos') };
  writeFileSync(join(cwd, '_control/preguntas.json'), JSON.stringify({ preguntas: [suya] }));
  const correr = (...args: string[]) => programa('preguntas.py', args, { cwd }).dicho;
  const corregir = ['--eleccion=corregir', '--quien=Ana', '--texto=Son tres'];
  const { mensaje } = correr('contestar', '--id=Q1', ...corregir);
  assert.match(mensaje, /Son tres\nDecía: “Dos bancos”.*`preguntas\.py dejar --id Q1`/);
  const faltan = () => correr('por_hacer').piden_corregir.map(({ pide }: { pide: string }) => pide);
  assert.deepEqual(faltan(), ['Son tres']);
  // Si se queda como estaba es porque lo sostuvo su prueba: no lo confirmó quien pidió corregirlo.
  writeFileSync(join(cwd, 'EMPRESA_M.md'), '## 5. Trampas\n\n- Dos bancos\n');
  correr('dejar', '--id=Q1');
  assert.deepEqual(faltan(), []);
  const { preguntas } = JSON.parse(readFileSync(join(cwd, '_control/preguntas.json'), 'utf8'));
  assert.equal(preguntas[0].juez.dictamen, 'aprueba');
});

test('lo que tiene prueba fuerte entra a la ficha cuando el asistente revisor no duda; lo demás sigue en su mapa', () => {
  const cwd = carpetaPasajera();
  const control = join(cwd, '_control');
  mkdirSync(control);
  writeFileSync(join(control, 'alta.json'), '{"empresa":"Muestra","ejercicios":{"2026":{}}}');
  const preguntas = ['Dos bancos', 'Tres cajas'].map((texto, i) => ({
    id: `Q${i + 1}`,
    tipo: 'ficha',
    estado: 'con_el_juez',
    ficha: ficha(texto),
  }));
  writeFileSync(join(control, 'preguntas.json'), JSON.stringify({ preguntas }));
  const correr = (...args: string[]) => programa('preguntas.py', args, { cwd });
  // Si el turno se corta antes de su dictamen, la rutina las halla; también lo que piden quitar.
  const aMedias = () => {
    const { esperan_al_revisor, piden_quitar } = correr('por_hacer').dicho;
    return [esperan_al_revisor, piden_quitar].map(unas => unas.map((p: { id: string }) => p.id));
  };
  assert.deepEqual(aMedias(), [['Q1', 'Q2'], []]);
  correr('dictamen', '--id=Q1');
  correr('dictamen', '--id=Q2', '--duda=-Sólo se vio una');
  correr('pedir_quitar', '--id=Q1', '--quien=Ana');
  assert.deepEqual(aMedias(), [[], ['Q1']]);
  assert.match(correr('dictamen', '--id=Q1').falla!, /no espera/);
  const dichas = JSON.parse(readFileSync(join(control, 'preguntas.json'), 'utf8')).preguntas;
  assert.deepEqual(
    dichas.map((p: { estado: string; duda?: string }) => [p.estado, p.duda]),
    [
      ['confirmada', undefined],
      ['abierta', '-Sólo se vio una'],
    ],
  );
  const enLaFicha = readFileSync(join(cwd, 'EMPRESA_Muestra.md'), 'utf8');
  assert.ok(enLaFicha.includes('Dos bancos') && !enLaFicha.includes('Tres cajas'));

  const mapa = `# Mapa\n- 5: No es propuesta\n## Para la ficha
- 5 · Bancos, Caja: El banco (BBVA) manda dos.
- Sección 4: La 1102 es de bancos (nacionales)
- **5 · Caja:** Sobra cambio (espera su prueba)
- 2: Llega en papel (Q12)
- 2: Llega tarde (poca prueba).
## Otra\n- 1: Tampoco`;
  writeFileSync(join(cwd, 'MAPA_2026_Bancos.md'), mapa);
  const { por_pasar, mas, en_espera } = correr('propuestas').dicho;
  assert.deepEqual([mas, en_espera, por_pasar[0].donde], [0, 1, 'Mapa de Bancos, 2026']);
  assert.deepEqual(
    por_pasar.map((p: Record<string, unknown>) => [p.seccion, p.papeles, p.texto, p.espera]),
    [
      ['5', 'Bancos, Caja', 'El banco (BBVA) manda dos.', false],
      ['4', null, 'La 1102 es de bancos (nacionales)', false],
      ['5', 'Caja', 'Sobra cambio', true],
    ],
  );
});

test('la ficha que escribió el asistente dice quién la cambia, y lo suyo queda igual', () => {
  const cwd = carpetaPasajera();
  mkdirSync(join(cwd, '_control'));
  writeFileSync(join(cwd, '_control', 'alta.json'), '{"empresa":"Muestra"}');
  const ficha = join(cwd, 'EMPRESA_Muestra.md');
  const poner = () => programa('ficha.py', ['encabezado', '--json'], { cwd }).dicho.estado;
  assert.equal(poner(), 'sin_ficha');
  for (const [titulo, resto] of [
    ['# Muestra\n', '## 1. Identidad\n\n- Un dato\n'],
    ['', '- Sólo un dato'],
  ]) {
    writeFileSync(ficha, titulo! + resto);
    assert.deepEqual([poner(), poner()], ['puesto', 'al_dia']);
    const dicho = readFileSync(ficha, 'utf8');
    assert.ok(dicho.startsWith(titulo!) && dicho.endsWith(resto!));
    assert.match(dicho, /^> La escriben/m);
  }
});
