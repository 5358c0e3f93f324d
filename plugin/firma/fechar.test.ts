/*
 * Checks when an audit report can be dated, what stops it, what is asked first and what is still
 * reported afterwards. Most tests get a temporary folder from `auditoria`, change the JSON records
 * in `_control`, by hand or with the Python programs, and then ask `calendario.py` again. Its
 * `fechado` command replies in one of three ways: `falla` refuses, `pregunta` asks and expects its
 * `vio` back, `mensaje` confirms. Its `visor` command gives what stands in the way and, once
 * dated, what is left to settle. Inside a test the steps share a folder, so their order matters.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { verAntes } from '../../app/firma/antes/comun/ver.ts';
import { programa, python } from '../de-prueba.ts';
import { auditoriaPorFirmar, CONFIRMADA, type Dicho, listaParaFechar } from './de-prueba.ts';

/**
 * At this hour 28 March 2027 has passed and 30 March has not come, which is what the accepted and
 * refused dates below rely on.
 */
const EN_MARZO = '2027-03-29T18:00:00.000Z';

/** La primera de las dos firmas que pide un papel. */
function firmarAntes(cwd: string, primera: object): void {
  const suya = { rubro: '100', papel: 'Ingresos', corrida: 'i1', ...primera };
  // `rubro`, `papel` and `corrida` match the “Ingresos” paper that `conOtro` adds further down, so
  // the `primera_firma` written in the progress record has a seal to go with it.
  const que = { ejercicio: '2026', aprobacion: suya, entregado: {}, primera: true };
  const guion = `
import json, sys
from pathlib import Path
from expediente import sellos
sellos.de_otra_compu(Path(sys.argv[1]), "aprobar", "Ana", json.loads(sys.argv[2]))`;
  assert.equal(python(['-c', guion, cwd, JSON.stringify(que)]).salida, '');
}

function auditoria() {
  const cwd = carpetaPasajera();
  mkdirSync(join(cwd, '_control'));
  const ruta = (nombre: string) => join(cwd, '_control', nombre);
  const dejar = (nombre: string, dato: unknown) =>
    writeFileSync(ruta(nombre), JSON.stringify(dato));
  const leer = (nombre: string) => JSON.parse(readFileSync(ruta(nombre), 'utf8'));
  dejar('alta.json', { empresa: 'Muestra, S.A. de C.V.', ejercicios: { 2026: {} } });
  dejar('avance.json', { version: 1, ejercicios: { 2026: { fechas: CONFIRMADA } } });
  const correr = (args: string[], mas: object = {}) =>
    programa('calendario.py', args, { cwd, hora: EN_MARZO, ...mas });
  const fechar = (fecha: string, mas?: object) =>
    correr(['fechado', '--fecha', fecha, '--quien', 'Ana'], mas);
  // The day passed to `visor` is separate from the program's hour, so a test can look at the
  // calendar on a later day without moving the clock.
  const visor = (hoy = '2027-03-29') => correr(['visor', '--hoy', hoy]).dicho;
  // After this call 28 March can be dated. The tests count on that, so that a refusal comes from
  // what they changed and not from the starting folder.
  listaParaFechar(cwd);
  return { correr, cwd, dejar, fechar, leer, visor };
}

test('el informe no se fecha mientras algo lo detiene, ni en un día que no puede ser, ni sin una persona', () => {
  const { dejar, fechar, visor } = auditoria();
  const corrige = { id: 'C3', ejercicio: '2026', estado: 'espera_socio', que: 'Subir la venta' };
  dejar('correcciones.json', { version: 1, correcciones: [corrige] });
  assert.match(
    fechar('2027-03-28').falla!,
    /^El informe todavía no se fecha: una corrección espera/,
  );

  // Emptied so that the cases below are refused for their own reason and not for the correction.
  dejar('correcciones.json', { version: 1, correcciones: [] });
  // The file sits outside the audit folder, and `.invalid` is a reserved ending that does not
  // resolve, so the account can't be checked.
  const deLaNube = join(carpetaPasajera(), 'nube.json');
  writeFileSync(deLaNube, JSON.stringify({ url: 'https://nube.invalid', licencia: 'varemo_a.b' }));
  // The third item is passed on to `correr`. With the hour at 29 March, the 30th is still to come;
  // with the hour moved to 4 January, so is the 28th. The closing day itself, 31 December 2026, is
  // refused too. A date written day first is answered with one in year-month-day form.
  const casos: [RegExp, string, object?][] = [
    [/todavía no llega/, '2027-03-30'],
    // Aunque el reloj de la compu ya diga otra cosa: la hora es la de la nube.
    [/todavía no llega/, '2027-03-28', { hora: '2027-01-04T18:00:00.000Z' }],
    [/después del cierre del ejercicio, que es el 31 de diciembre de 2026/, '2026-12-31'],
    [/2026-10-09/, '28/03/2027'],
    [/lo fecha una persona/, '2027-03-28', { entorno: { VAREMO_VEDADO: '{}' } }],
    // Ya no tiene acceso, o no se sabe quién es: no cuenta como quien trabaja sin despacho.
    [/comprobar tu cuenta/, '2027-03-28', { entorno: { VAREMO_NUBE: deLaNube } }],
    [/el encargado o el socio/, '2027-03-28', { cuenta: { id: 'p1a2b3c4', rol: 'revisor' } }],
  ];
  for (const [frase, fecha, mas] of casos) assert.match(fechar(fecha, mas).falla!, frase);
  assert.equal(visor().legajo.informe_fechado, null);
});

test('de lo que no se deja leer se dice qué pasa, y lo demás se revisa', () => {
  const { cwd, visor } = auditoria();
  // A folder with the name of the record makes reading it as a file fail.
  mkdirSync(join(cwd, '_control', 'correcciones.json'));
  // The failure comes back as a sentence in `impide`: what can't be read stops the signing instead
  // of passing as empty, and `visor` still answers.
  const [falla] = visor().antes_de_firmar.impide;
  assert.match(falla, /^no se pudo revisar lo que chocó con un aviso: no hay permiso para leer /);
});

test('quien firma sabe que se recomienda otra materialidad que nadie ha decidido', () => {
  const { cwd, dejar, leer } = auditoriaPorFirmar();
  const correr = (nombre: string, args: string[]) => programa(nombre, args, { cwd });
  // Changes just the global figure and returns what the calendar says next. The first 1000 has no
  // decision behind it, so it stops the signing; 1000 again, once accepted, says nothing; 900
  // differs from what was decided and goes to `mas`, apart from what stops it.
  const recomienda = (global: number) => {
    const cifras = [`--global=${global}`, '--ejecucion=700', '--trivial=50', '--base=Ventas'];
    assert.equal(correr('pendientes.py', ['materialidad', ...cifras]).falla, null);
    return correr('calendario.py', ['visor']).dicho.antes_de_firmar;
  };
  assert.match(recomienda(1000).impide.join(), /falta decidir la materialidad/);
  const asi = ['contestar', '--id=Q1', '--eleccion=asi', '--quien=Ana', '--vez=v1'];
  assert.equal(correr('preguntas.py', asi).falla, null);
  assert.doesNotMatch(recomienda(1000).mas.join(), /materialidad/);
  assert.match(recomienda(900).mas.join(), /recomienda cambiar la materialidad.*\$900 la global/);
  // Con la que había se fecha el informe: la tarjeta que queda ya no la cambia, ni sale otra.
  const registro = leer('avance');
  registro.ejercicios[2026].legajo = { fechado: { fecha: '2027-02-10', quien: 'Ana' } };
  dejar('avance', registro);
  const abiertas = () => leer('preguntas').preguntas.filter((q: Dicho) => q.estado === 'abierta');
  const [{ id }] = abiertas();
  assert.match(
    correr('preguntas.py', ['contestar', `--id=${id}`, '--eleccion=asi', '--quien=Ana']).falla!,
    /ya no se cambia/,
  );
  // Refusing the answer has to leave the decided figure as it was, 1000 and not 900.
  assert.equal(leer('pendientes').materialidades[2026].global, 1000);
  recomienda(800);
  assert.equal(abiertas().length, 0);
});

test('lo que ningún informe se fecha sin tener lo detiene, cada cosa por sí sola', () => {
  const primera = { quien: 'Ana', fecha: '2027-02-01T18:00:00.000Z' };
  // Returns the change instead of making it, because each case applies it to the record of its own
  // audit. `papel` is spread last and brings the state.
  const conOtro = (papel: object) => (avance: Dicho) => {
    const nuevo = { rubro: '100', nombre: 'Ingresos', corrida: 'i1', ...papel };
    avance.ejercicios[2026].papeles.push(nuevo);
  };
  // Each case is the sentence expected, the record to touch and the change. What the arrow returns
  // is ignored, so `delete` and `shift` work by altering the object they get.
  const casos: [RegExp, string, (dato: Dicho) => void][] = [
    [/falta decir quién firma/, 'alta.json', alta => delete alta.ejercicios[2026].socio_firma],
    [/la carta de encargo/, 'avance.json', avance => delete avance.ejercicios[2026].fechas.carta],
    [/falta decidir la materialidad/, 'pendientes.json', dato => delete dato.materialidades[2026]],
    [
      /“Hechos posteriores” no está en el alcance.*ningún papel aprobado/,
      'avance.json',
      avance => avance.ejercicios[2026].papeles.shift(),
    ],
    [
      /falta aprobar “Ingresos”, que responde a un riesgo significativo/,
      'avance.json',
      conOtro({ estado: 'pendiente', riesgo: 'Ventas que no existen' }),
    ],
    [
      /“Ingresos” espera que lo apruebe quien firma/,
      'avance.json',
      conOtro({ estado: 'listo', primera_firma: primera }),
    ],
  ];
  for (const [frase, nombre, cambiar] of casos) {
    const { cwd, dejar, fechar, leer, visor } = auditoria();
    const dato = leer(nombre);
    cambiar(dato);
    dejar(nombre, dato);
    firmarAntes(cwd, primera);
    assert.match(fechar('2027-03-28').falla!, frase);
    assert.match(visor().cobertura.texto, /^Hoy no se puede fechar el informe: falta resolver /);
  }
  const { correr, dejar, fechar, leer, visor } = auditoria();
  const avance = leer('avance.json');
  avance.ejercicios[2026].preparacion = { estado: 'en_curso', nota: 'Falta cerrarla.' };
  dejar('avance.json', avance);
  assert.match(
    visor().cobertura.texto,
    /^Hoy nada detiene el informe: para fecharlo falta decirle/,
  );
  // This is the planned day, not the date of the report: it is set for 31 March and the report is
  // still dated the 28th.
  correr(['anotar', '--cual=informe', '--fecha=2027-03-31', '--quien=Ana']);
  assert.match(visor().cobertura.texto, /^Hoy se puede fechar el informe\./);
  assert.match(fechar('2027-03-28').dicho.mensaje, /^El informe se fechó/);
  const { estado, nota } = leer('avance.json').ejercicios[2026].preparacion;
  assert.deepEqual([estado, nota], ['lista', undefined], 'con el informe fechado ya no se prepara');
});

test('no se fecha mientras un pendiente espera a quien firma', () => {
  const { cwd, dejar, fechar, leer, visor } = auditoria();
  const del = { id: 'P1', ejercicio: '2026', estado: 'abierta', observado: 'Pagos sin factura.' };
  const titulo = 'Ante un posible fraude, ¿qué sigue?';
  const suyo = { ...del, titulo, papel: 'Pagos', resuelve: 'socio' };
  // The rest of the record is kept, because the materiality decided there is also needed to date
  // the report.
  dejar('pendientes.json', { ...leer('pendientes.json'), pendientes: [suyo] });
  const frase = 'un pendiente espera a quien firma: “Ante un posible fraude, ¿qué sigue?”';
  assert.deepEqual(visor().antes_de_firmar.impide, [frase]);
  assert.ok(fechar('2027-03-28').falla!.includes(frase));
  const dicha = { quien: 'Julián', eleccion: 'platicado', texto: 'Ya lo sabe el consejo.' };
  const contestar = ['contestar', '--id=P1', '--desde', '-'];
  const { respuesta } = programa('pendientes.py', contestar, { cwd, entrada: dicha }).dicho;
  // `--hasta` carries the moment of the answer being applied, so what is said later still counts
  // as not applied.
  programa('pendientes.py', ['atendido', '--id=P1', `--hasta=${respuesta.fecha}`], { cwd });
  assert.deepEqual(visor().antes_de_firmar.impide, []);
  // Lo que contestó no contesta lo que ahí se le pregunte después.
  const entrada = { pregunta: 'El consejo no hizo nada. ¿Se renuncia al encargo?' };
  programa('pendientes.py', ['actualizar', '--id=P1', '--desde=-'], { cwd, entrada });
  assert.deepEqual(visor().antes_de_firmar.impide, [frase]);
  // Tampoco si el asistente todavía no lo aplicaba: se le dice, para que lo deje abierto.
  assert.equal(programa('pendientes.py', contestar, { cwd, entrada: dicha }).falla, null);
  const otra = { pregunta: '¿Se le avisa a la autoridad?' };
  programa('pendientes.py', ['actualizar', '--id=P1', '--desde=-'], { cwd, entrada: otra });
  assert.deepEqual(visor().antes_de_firmar.impide, [frase]);
  // `cambio` tells the assistant that the question moved after the answer was given.
  assert.equal(programa('pendientes.py', ['respuestas'], { cwd }).dicho[0].cambio, true);
  // Con eso tampoco se corrige su papel.
  const suPapel = ['del_papel', '--rubro=500', '--papel=Pagos'];
  assert.equal(programa('pendientes.py', suPapel, { cwd }).dicho[0].contestado, false);
  const cerrar = ['cerrar', '--id=P1', '--texto=Ya lo sabe el consejo'];
  assert.match(programa('pendientes.py', cerrar, { cwd }).falla!, /lo decide el socio/);
  // La contesta sin esperar al asistente, aunque sea con las mismas palabras. Lo que decidió todavía no está en los papeles.
  assert.equal(programa('pendientes.py', contestar, { cwd, entrada: dicha }).falla, null);
  // The answer lifts the stop, so there is now a `pregunta` instead of a `falla`: the decision is
  // made but not yet applied. Marking it as attended below lets the same date through with no
  // question.
  const { pregunta } = fechar('2027-03-28').dicho;
  assert.match(pregunta, /decidió de “Ante un posible fraude, .* no ha entrado a los papeles/);
  const [{ fecha }] = programa('pendientes.py', ['respuestas'], { cwd }).dicho;
  programa('pendientes.py', ['atendido', '--id=P1', `--hasta=${fecha}`], { cwd });
  assert.match(fechar('2027-03-28').dicho.mensaje, /^El informe se fechó/);
});

test('antes de anotarla se pregunta por lo que nadie aprobó y lo que se aprobó después, y al cerrar se dice otra vez', () => {
  const { correr, cwd, dejar, leer, visor } = auditoria();
  // The new paper has no approval, next to “Hechos posteriores”, approved on 15 January 2027: that
  // gives the 1 of 2 below.
  const alcance = { papeles: [{ rubro: '100', nombre: 'Memorándum' }] };
  const dicho = programa('avance.py', ['alcance', '--desde', '-'], { cwd, entrada: alcance });
  assert.equal(dicho.falla, null);
  const fechar = (fecha: string, ...mas: string[]) =>
    correr(['fechado', `--fecha=${fecha}`, '--quien=Ana', ...mas]).dicho;
  // The 10th comes before the approval on the 15th, so both things are asked. On the 20th the
  // approval is already behind and one sentence is left, which is a different question: the `vio`
  // of the 10th doesn't answer it.
  const { pregunta, vio } = fechar('2027-01-10');
  assert.equal(
    pregunta,
    '1 de los 2 papeles sigue sin aprobar (NIA 330, párrafo 26). Un papel se aprobó después del 10 de enero de 2027: el 15 de enero de 2027 (NIA 700 (Revisada), párrafo 49).',
  );
  // De otro día es otra pregunta.
  assert.match(fechar('2027-01-20', `--vio=${vio}`).pregunta, /^1 de los 2 .* párrafo 26\)\.$/);
  assert.equal(visor().legajo.informe_fechado, null);
  assert.match(fechar('2027-01-10', `--vio=${vio}`).mensaje, /^El informe se fechó/);
  // `queda` is worked out against the date noted, 10 January, so it repeats the question word for
  // word. This exact comparison has to come before the records are changed below; from there on
  // the checks look for a fragment of a longer text.
  assert.equal(visor().legajo.queda, pregunta);
  // Otra compu la pudo decidir sin saber que ya se había fechado.
  const conOtra = leer('pendientes.json');
  conOtra.materialidades[2026].desde = '2027-01-12T18:00:00.000Z';
  dejar('pendientes.json', conOtra);
  assert.match(visor().legajo.queda, /La materialidad se decidió después, el 12 de enero de 2027/);
  // Lo que cambiaría el informe, y nadie contestó.
  const suyo = { ejercicio: '2026', estado: 'abierta', observado: 'Sin soporte.' };
  // Two items marked `global` and one `menor`: the count below is 2, so the third must not be
  // named.
  const pendientes = ['global', 'global', 'menor'].map((materialidad, n) => ({
    ...suyo,
    id: `P${n + 1}`,
    titulo: `Factura ${n + 1}`,
    materialidad,
  }));
  dejar('pendientes.json', { ...leer('pendientes.json'), pendientes });
  const contestar = ['contestar', '--id=P2', '--desde', '-'];
  const entrada = { quien: 'Ana', eleccion: 'platicado', texto: 'Ya llegó.' };
  assert.match(
    visor().legajo.queda,
    /2 pendientes que pasan la materialidad siguen abiertos: “Factura 1” y “Factura 2” \(/,
  );
  // The answer moves P2 out of the open ones and into those answered but not applied, so the
  // sentence turns singular for P1.
  assert.equal(programa('pendientes.py', contestar, { cwd, entrada }).falla, null);
  assert.match(
    visor().legajo.queda,
    /Un pendiente que pasa la materialidad sigue abierto: “Factura 1” \(/,
  );
  // Lo contestado tampoco está en los papeles hasta que el asistente lo aplica.
  assert.match(
    visor().legajo.queda,
    /Un pendiente que pasa la materialidad se contestó, y eso no ha entrado a los papeles: “Factura 2” \(/,
  );
  // Ni lo que alguien pidió desde su copia, que llegó con el papel ya aprobado.
  const antes = leer('pendientes.json');
  const pidio = { ...suyo, id: 'P4', titulo: 'Un cambio', pide_cambio: 'sin firma' };
  dejar('pendientes.json', { ...antes, pendientes: [...antes.pendientes, pidio] });
  assert.match(visor().legajo.queda, /de “Sin soporte\.” no ha entrado a los papeles/);
  dejar('pendientes.json', antes);
  // Ni la corrección que pesa y espera la prueba del cliente, ni lo que alguien le cambiaría a un papel ya aprobado.
  const aviso = { tipo: 'cifra', monto: 4_250_000 };
  const espera = { id: 'C1', ejercicio: '2026', estado: 'espera_prueba', que: 'Subir la venta' };
  // De lo que Ana cambió por otra cosa, lo que pide ahora.
  const cambiada = { quien: 'Ana', texto: 'Bajar el costo', fecha: '2027-01-05T18:00:00.000Z' };
  // Its state is `cambiada`, so what counts is the new text, “Bajar el costo”, and not the “Subir
  // el costo” it started with.
  const otra = { ...espera, id: 'C2', estado: 'cambiada', que: 'Subir el costo', cambiada };
  const correcciones = [espera, otra].map(una => ({ ...una, aviso }));
  dejar('correcciones.json', { version: 1, correcciones });
  const cambiaria = { rubro: '100', papel: 'Hechos posteriores', texto: 'Falta el juicio' };
  const comentar = { cwd, entrada: { ...cambiaria, quien: 'Ana' } };
  assert.equal(programa('mejoras.py', ['comentar', '--desde', '-'], comentar).falla, null);
  assert.match(
    visor().legajo.queda,
    /de “Bajar el costo”, “Subir la venta” y “Falta el juicio” no ha entrado a/,
  );
  // Lo que se supo después de fechar sólo lo decide el socio, y con el legajo cerrado ya no.
  const supo = ['despues', '--que=Quebró su mayor cliente', '--fuente=El Financiero'];
  assert.equal(correr(supo).falla, null);
  assert.match(visor().legajo.queda, /Un pendiente espera a quien firma: “Se supo algo/);
  // De una cerrada, la agenda ya no lo recuerda.
  correr(['anotar', '--cual=dictamen', '--fecha=2027-05-15', '--quien=Ana']);
  assert.match(visor().legajo.queda, /dictamen fiscal no se ha presentado.* 15 de mayo de 2027/);
});

test('también se pregunta por lo que pasó después de ese día, por los hechos posteriores que no llegan a él y por lo que se dañó', () => {
  const { correr, cwd, fechar, visor } = auditoria();
  // Puts the facts on different days so that a date can fall before or after them: letter and
  // materiality on 27 March, misstatements and quality on the 28th. The quality conclusion and the
  // approval go in twice, in their record and as a seal, with the same data. “Hechos posteriores”
  // is made on 12 March and approved on the 20th.
  const guion = `
from pathlib import Path
from expediente import avance, calidad, pendientes, sellos
from expediente.incorrecciones import INCORRECCIONES
casa, quien = Path("."), {"nombre": "Rosa", "persona_id": "p9", "fecha": "2027-03-28T18:00:00.000Z"}
with pendientes.PENDIENTES.cambiar(casa) as dato:
    dato["materialidades"]["2026"]["desde"] = "2027-03-27T18:00:00.000Z"
terminada = {"conclusion": "Bien", "sin_marcar": [], "de": "", **quien}
sellos.de_otra_compu(casa, "calidad", "Rosa", calidad.lo_que_se_sella("2026", "terminada", terminada))
with calidad.CALIDAD.cambiar(casa) as dato:
    dato["ejercicios"]["2026"]["terminada"] = terminada
INCORRECCIONES.decidido_en_otra(casa, "2026", None, quien)
with avance.cambiar(casa, "2026") as del_ano:
    del_ano["fechas"]["carta"]["fecha"] = "2027-03-27"
    aprobacion = {"quien": "Ana Solís", "fecha": "2027-03-20T18:00:00.000Z"}
    del_ano["papeles"][0].update(corrida="20270312-180000", aprobacion=aprobacion)
    suya = {"rubro": "100", "papel": "Hechos posteriores", "corrida": "20270312-180000", **aprobacion}
    sellos.de_otra_compu(casa, "aprobar", "Ana", {"ejercicio": "2026", "aprobacion": suya, "nota": "", "entregado": {}})`;
  assert.equal(python(['-c', guion], { cwd }).salida, '');
  // At 26 March four of those facts are still to come. The paper of 12 March is 14 days old by
  // then and isn't mentioned; at the 28th it is 16 and becomes the whole question, because what
  // happened on the 27th or on the 28th itself no longer counts as later.
  assert.equal(
    fechar('2027-03-26').dicho.pregunta,
    'La carta de encargo se firmó después, el 27 de marzo de 2027 (NIA 210, párrafo 10). La materialidad se decidió después, el 27 de marzo de 2027 (NIA 700 (Revisada), párrafo 49). El socio concluyó de las incorrecciones después, el 28 de marzo de 2027 (NIA 700 (Revisada), párrafo 49). La revisión de calidad se terminó después, el 28 de marzo de 2027 (NIA 220 (Revisada), párrafo 36).',
  );
  const viejo = /^“Hechos posteriores” se hizo el 12 de marzo de 2027, 16 días antes: [^.]*\.$/;
  assert.match(fechar('2027-03-28').dicho.pregunta, viejo);
  // De lo aprobado, no se sabe qué se entregó.
  const sinSaber = guion.replace('"entregado": {}', '"entregado": None');
  // `None` says that what was delivered isn't known, which is different from `{}`. The text
  // replaced has to match the script letter by letter; otherwise `replace` changes nothing and the
  // old script runs again.
  assert.equal(python(['-c', sinSaber], { cwd }).salida, '');
  assert.match(
    fechar('2027-03-28').dicho.pregunta,
    /No se pudo comprobar que “Hechos posteriores” siga como se aprobó/,
  );

  // Uno se cortó, otro ya se puso aparte y otro ya no está.
  const en = (nombre: string) => join(cwd, '_control', nombre);
  writeFileSync(en('senales.json'), '{"version": 1, "ejerc');
  writeFileSync(en('auditable.json'), '');
  programa('sellos.py', ['asentar'], { cwd });
  mkdirSync(en('anteriores'), { recursive: true });
  rmSync(en('saldos_iniciales.json'));
  const { pregunta, vio } = fechar('2027-03-28').dicho;
  assert.match(
    pregunta,
    /Se dañó lo anotado sobre los saldos iniciales, .*señales .* se puede hacer:/,
  );
  // Lo que se contó en una caja y nadie llevó a un papel.
  const contar = (args: string[]) => programa('toma.py', [...args, '--quien=Ana'], { cwd }).dicho;
  const caja = ['arqueo', '--titulo=Caja Ñuñoa', '--saldo=5000', '--fecha=2026-12-31'];
  const { toma } = contar(caja);
  assert.doesNotMatch(fechar('2027-03-28').dicho.pregunta, /Ñuñoa/, 'todavía no se cuenta');
  const conteo = { denominaciones: { 1000: 3 }, vales: [], comprobantes: [], nota: '' };
  contar(['arqueo-contar', `--toma=${toma.id}`, `--conteo=${JSON.stringify(conteo)}`]);
  assert.match(fechar('2027-03-28').dicho.pregunta, /Ningún papel cita .* “Caja Ñuñoa” \(/);
  // Todos sus papeles se llenaron en la preliminar, y nadie abrió la final.
  const visitas = {
    preliminar: { desde: '2026-01', hasta: '2026-09' },
    final: { desde: '2026-10', hasta: '2026-12' },
  };
  // The preliminary visit ends in September and the final one starts in October, so while the
  // final one isn't opened the months from October on are still to be looked at.
  const decidir = ['decidir', '--desde', '-', '--quien=Ana'];
  assert.equal(programa('visitas.py', decidir, { cwd, entrada: visitas }).falla, null);
  const conLaFinal = fechar('2027-03-28').dicho;
  assert.match(
    conLaFinal.pregunta,
    /^La visita final no se ha abierto: falta revisar de octubre a/,
  );
  const visto = `--vio=${conLaFinal.vio}`;
  // The question has grown since `vio` was taken, so its mark changed too, and the answer has to
  // carry the latest one.
  assert.notEqual(vio, conLaFinal.vio);
  const asi = correr(['fechado', '--fecha=2027-03-28', '--quien=Ana', visto]);
  assert.match(asi.dicho.mensaje, /^El informe se fechó/);
  // Antes de sellarlo se dice otra vez: pudo dañarse después.
  assert.match(visor().legajo.queda, /Se dañó lo anotado sobre los saldos iniciales/);
});

test('desde que se fecha corren sus 60 días, y sólo cuenta como lo selló una persona', () => {
  const { correr, cwd, dejar, fechar, leer, visor } = auditoria();
  correr(['anotar', '--cual', 'informe', '--fecha', '2027-03-31', '--quien', 'Ana']);
  const antes = leer('avance.json');
  const pideVisitas = () =>
    visor().calendario.some(({ clave }: { clave: string }) => clave === 'visitas');
  assert.ok(pideVisitas());
  const pendientes = leer('pendientes.json');
  pendientes.materialidades[2026].desde = '2026-10-09T18:00:00.000Z';
  dejar('pendientes.json', pendientes);
  const cifras = ['--global=9', '--ejecucion=7', '--trivial=1', '--base=Ventas'];
  programa('pendientes.py', ['materialidad', ...cifras], { cwd });
  const tarjeta = () => leer('preguntas.json').preguntas.at(-1).estado;
  assert.equal(tarjeta(), 'abierta');
  // Nada de eso detiene la fecha, y con ella ya nadie lo vería.
  dejar('senales.json', { version: 1, ejercicios: {} });
  // With an empty record of signals the date isn't stopped but asked about, and it goes through
  // when `vio` comes back.
  const { pregunta, vio } = fechar('2027-03-28').dicho;
  assert.match(
    pregunta,
    /^De la empresa en funcionamiento no se han visto las señales de sus cifras: /,
  );
  // 60 days from 28 March: 3 left in March, 30 in April and 27 in May. The same count from the
  // 26th gives the 25 May limit further down.
  const fechado = correr(['fechado', '--fecha=2027-03-28', '--quien=Ana', `--vio=${vio}`]);
  assert.match(fechado.dicho.mensaje, /a más tardar el 27 de mayo de 2027, a los 60 días/);
  assert.match(visor().marcha.renglon, /^No se revisó la balanza/);
  assert.ok(!pideVisitas(), 'ya fechado, no hay visitas que decidir');
  assert.equal(tarjeta(), 'retirada', 'ni materialidad');
  // Once dated, `fechado` alone no longer moves the day, not even to an earlier one; that takes
  // `--corrige`.
  assert.match(fechar('2027-03-27').falla!, /ya se fechó, el 28 de marzo de 2027: lo anotó \S/);
  // A correction still refuses a day to come and a caller that isn't a person, and it also refuses
  // the day already noted.
  const corrige = (fecha: string, mas?: object) =>
    correr(['fechado', '--corrige', '--fecha', fecha, '--quien', 'Ana'], mas);
  assert.match(corrige('2027-03-30').falla!, /todavía no llega/);
  assert.match(corrige('2027-03-28').falla!, /Ya dice el 28/);
  assert.match(corrige('2027-03-26', { entorno: { VAREMO_VEDADO: '{}' } }).falla!, /una persona/);
  assert.match(corrige('2027-03-26').dicho.mensaje, /se fechó el 26 de marzo de 2027/);
  assert.equal(visor().legajo.limite, '2027-05-25');
  assert.equal(corrige('2027-03-28').falla, null);
  const fila = (hoy: string, clave: string) =>
    visor(hoy).calendario.find((una: { clave: string }) => una.clave === clave);
  assert.equal(fila('2027-03-29', 'informe').estado, 'hecho');
  // Against the limit of 27 May, 56 days before it is far, 7 days before is near and one day after
  // is overdue.
  assert.deepEqual(
    ['2027-04-01', '2027-05-20', '2027-05-28'].map(hoy => fila(hoy, 'legajo').estado),
    ['lejana', 'proxima', 'vencida'],
  );
  assert.match(fila('2027-05-20', 'legajo').texto, /^A más tardar el 27 de mayo de 2027, 60 días/);

  // Lo que alguien escriba en el avance no lo cambia ni lo quita.
  const otro = leer('avance.json');
  otro.ejercicios[2026].legajo = { fechado: { fecha: '2027-01-15' }, cerrado: '2027-01-16' };
  // One record lacks the date and the other has a different one. In both the report stays on 28
  // March, so that day isn't taken from here.
  for (const escrito of [antes, otro]) {
    dejar('avance.json', escrito);
    const { informe_fechado: dia, cerrado } = visor().legajo;
    assert.equal(dia, '2027-03-28');
    // Todavía no se sella lo que la auditoría traía: lo demás vale como está escrito.
    assert.equal(cerrado, escrito === otro ? '2027-01-16' : null);
  }
});

test('lo que se supo después de fecharlo avisa hasta que lo decide el socio', () => {
  const { correr, cwd, fechar, visor } = auditoria();
  const anotar = () => correr(['despues', '--que=Se quemó la bodega', '--fuente=Lo dijo el dueño']);
  assert.match(anotar().falla!, /todavía no se fecha/);
  fechar('2027-03-28');
  const otroDia = correr(['anotar', '--cual=informe', '--fecha=2027-04-15', '--quien=Ana']);
  assert.match(otroDia.falla!, /ya se fechó, el 28 de marzo de 2027/);
  // A close on 31 March would fall after the report dated 28 March, so this is refused.
  const final = { desde: '2026-01', hasta: '2026-12', cierre: '2027-03-31' };
  const decidir = ['decidir', '--quien=Ana', '--desde=-'];
  const otroCierre = programa('visitas.py', decidir, { cwd, entrada: { final }, hora: EN_MARZO });
  assert.match(otroCierre.falla!, /después del cierre/);
  const { id } = anotar().dicho;
  const renglon = () =>
    visor('2027-03-30').calendario.find((uno: { clave: string }) => uno.clave === 'despues');
  const falta = renglon();
  assert.deepEqual([falta.estado, falta.aviso], ['falta', true]);
  assert.match(falta.texto, /\(P1\)\. Falta platicarlo con la dirección .* el socio que firma/);

  const pendientes = (accion: string, args: string[], entrada?: object) =>
    programa('pendientes.py', [accion, '--id', id, ...args], { cwd, entrada, hora: EN_MARZO });
  // Ni el asistente ni quien no lo decide.
  pendientes('cerrar', ['--texto=Ya se vio']);
  const contestar = (mas: object) => {
    const dicha = { quien: 'Julián', eleccion: 'platicado', texto: 'Va la doble fecha.', ...mas };
    return pendientes('contestar', ['--desde', '-'], dicha);
  };
  const { dicho, falla } = contestar({ decide: false });
  assert.equal(falla, null);
  // Covers both tries: the closing by the assistant, whose reply isn't looked at, and the answer
  // from someone who doesn't decide, which is taken but leaves the row as it was.
  assert.equal(renglon().estado, 'falta');
  // `vista` carries the moment of the answer already there; without `decide: false` this one
  // counts as the decision.
  assert.equal(contestar({ vista: dicho.respuesta.fecha }).falla, null);
  const { aviso, estado, texto } = renglon();
  assert.deepEqual([estado, aviso], ['hecho', false]);
  assert.equal(texto, 'Ya lo decidió el socio que firma. P1: Va la doble fecha.');
});

test('la página sabe llevar a donde se resuelve lo que detiene cada regla', () => {
  const pide = 'import json; from firma.partes import PARTES; ';
  // Takes the places from the Python rules themselves, so a new one is covered without touching
  // the test. Empty ones are left out.
  const { salida } = python(['-c', `${pide}print(json.dumps([p.en for p in PARTES if p.en]))`]);
  const donde = JSON.parse(salida) as string[];
  // The same list serves as sentences and as places, since just `donde` is compared. The places
  // must come back unchanged and in the same order.
  const visto = verAntes({ antes_de_firmar: { impide: donde, donde } });
  assert.deepEqual(
    visto?.impide.map(una => una.donde),
    donde,
  );
});
