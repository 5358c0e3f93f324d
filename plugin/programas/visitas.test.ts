/*
 * Runs the Python programs as a user would, each time in a fresh temporary audit folder, and
 * checks their JSON replies, the control files and the workbooks they leave. State passes from one
 * command to the next through files in that folder, so the order of calls inside a test matters
 * and a step moved elsewhere changes the later counts. The first two tests cover client files that
 * look like what a paper is waiting for, the next three the planned visits and their dates, and
 * the last three the work programme kept in Excel. Some tests also edit the JSON or the workbook
 * directly, to reach states that would otherwise take weeks or another person.
 */
import assert from 'node:assert/strict';
import {
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  truncateSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { programa, python } from '../de-prueba.ts';

/**
 * Builds the smallest audit the programs accept here: an alta.json with one year, 2026, and the
 * client's mirror. The mirror folder itself appears only when dejar first writes into it. The
 * tests share nothing, since every call makes its own folder.
 */
function auditoria() {
  const cwd = carpetaPasajera();
  const espejo = join(cwd, 'espejo');
  mkdirSync(join(cwd, '_control'));
  const ejercicios = { 2026: { espejos: { cliente: espejo } } };
  writeFileSync(
    join(cwd, '_control/alta.json'),
    JSON.stringify({ empresa: 'Muestra', ejercicios }),
  );
  // Returns the whole result, so a test can look at either dicho or falla.
  const correr = (nombre: string, args: string[], entrada?: unknown) =>
    programa(nombre, args, { cwd, entrada });
  const dejar = (ruta: string, hace = 0) => {
    const lugar = join(espejo, 'archivos', ruta);
    mkdirSync(dirname(lugar), { recursive: true });
    writeFileSync(lugar, 'x');
    // With hace at 0 the file is dated five seconds ahead, so it counts as later than a request
    // recorded a moment ago. With 6 it is dated one second back, and with 90,000 about 25 hours
    // back, before the request.
    const cuando = Date.now() / 1000 + 5 - hace;
    utimesSync(lugar, cuando, cuando);
  };
  return { cwd, correr, dejar };
}

test('parece que llegó lo que se llama como lo que falta, si llegó después de pedirlo', () => {
  const { cwd, correr, dejar } = auditoria();
  const papeles = [
    ['Cobros', 'El estado de cuenta de la cuenta 4521 de octubre de 2026'],
    ['Confirmaciones', 'La confirmación de la cuenta 7788'],
    ['Vehículos', 'Las dos tarjetas de circulación'],
    // Un mes y un año los dicen casi todos los archivos.
    ['Clientes', 'La antigüedad de saldos de octubre de 2026'],
    ['Nómina', 'Los recibos de nómina de octubre de 2026'],
  ].map(([nombre, cierra]) => ({ rubro: '5', nombre, estado: 'espera', nota: 'Falta', cierra }));
  correr('avance.py', ['alcance', '--desde', '-'], {
    rubros: [{ clave: '5', nombre: 'Cinco' }],
    papeles,
  });
  // Of the four statements, only this one fits account 4521 and October 2026. The others differ in
  // year, month or account, and the 0 expected in the third field shows that they are not counted
  // as further candidates either.
  dejar('Bancos/Estado de cuenta 4521 octubre.pdf');
  dejar('Bancos/Estado de cuenta 4521 octubre 2027.pdf');
  dejar('Bancos/Estado de cuenta 4521 septiembre.pdf');
  dejar('Bancos/Estado de cuenta 9000 octubre.pdf');
  dejar('Bancos/Confirmación cuenta 7788.pdf');
  dejar('Ventas octubre 2026.pdf');
  // Here the folder supplies the words about payroll and the file name only the month, so the
  // match has to consider the whole path.
  dejar('Recibos de nómina/Octubre 2026.pdf');
  dejar('Tarjeta circulación camión.pdf', 90_000);
  // La misma, que OneDrive guardó otra vez.
  for (const otra of [' (1)', '-PC de Ana']) dejar(`Tarjeta circulación camión${otra}.pdf`);
  // Runs the program again at each call; the positions used below follow the order in which the
  // papers were declared.
  const ver = () =>
    correr('esperas.py', ['revisar']).dicho.papeles.map((p: Record<string, unknown>) => [
      p.nombre,
      p.ruta,
      p.mas,
    ]);
  const cobros = ['Cobros', 'Bancos/Estado de cuenta 4521 octubre.pdf', 0];
  const nomina = ['Nómina', 'Recibos de nómina/Octubre 2026.pdf', 0];
  const confirmaciones = ['Confirmaciones', 'Bancos/Confirmación cuenta 7788.pdf', 0];
  // Vehículos is missing because its file predates the request, and Clientes because sharing only
  // a month and a year is not enough.
  assert.deepEqual(ver(), [cobros, confirmaciones, nomina]);
  // Es de antes de pedirla, y el cliente la subió después.
  const tarjeta = { archivo: 'Tarjeta circulación camión.pdf', cuando: new Date().toISOString() };
  mkdirSync(join(cwd, 'espejo/_control'));
  // One JSON object per line. The moment given here, not the file's own old date, is what makes
  // the card count as arrived.
  writeFileSync(join(cwd, 'espejo/_control/por_revisar.jsonl'), `${JSON.stringify(tarjeta)}\n`);
  // Vehículos enters at index 2, between Confirmaciones and Nómina, making four in all. The two
  // later copies of the same card add nothing to the count.
  assert.deepEqual(ver()[2], ['Vehículos', tarjeta.archivo, 0]);
  const suyo = ['--rubro', '5', '--nombre', 'Confirmaciones'];
  const noEs = ['--no_es', 'Confirmación cuenta 7788.pdf', '--razon', 'Es de otro año'];
  correr('avance.py', ['llego', ...suyo, ...noEs]);
  // Confirmaciones drops out because its only candidate was rejected, leaving Cobros, Vehículos
  // and Nómina.
  assert.equal(ver().length, 3);
  // Se había anotado que con ése llegó: al saberse que no es, se sigue esperando.
  const deCobros = ['--rubro', '5', '--nombre', 'Cobros'];
  correr('avance.py', ['llego', ...deCobros, '--archivo', 'Oficio.pdf']);
  // A paper whose file is noted as arrived is no longer looked for, so Cobros leaves the list
  // until that file is rejected.
  assert.equal(ver().length, 2);
  correr('avance.py', ['llego', ...deCobros, '--no_es', 'Oficio.pdf', '--razon', 'Es de otra']);
  assert.equal(ver().length, 3);
  // Le faltaban dos cosas: con la primera no llegó la segunda, ni se le parece.
  const espera = (...que: string[]) =>
    correr('avance.py', ['papel', ...deCobros, '--estado', 'espera', ...que]).dicho.papel;
  const { nota } = correr('avance.py', ['llego', ...deCobros, '--archivo', 'Estado.pdf']).dicho
    .papel;
  // Sending back the very note that llego returned keeps the arrival; changing the note and what
  // closes it, as happens below, clears it.
  assert.ok(espera('--nota', nota).llego);
  // Rewrites the three 4521 statements with a date one second in the past, so they come before the
  // new request. Otherwise their future dates could make them look like fresh arrivals.
  for (const cuando of ['octubre', 'octubre 2027', 'septiembre'])
    dejar(`Bancos/Estado de cuenta 4521 ${cuando}.pdf`, 6);
  const otra = ['--nota', 'Falta el auxiliar de la cuenta 4521', '--cierra', 'El auxiliar'];
  assert.equal(espera(...otra).llego, undefined);
  // Cobros is waiting again but has no candidate yet, so only Vehículos and Nómina are listed.
  assert.equal(ver().length, 2);
  dejar('Auxiliar 4521.xlsx');
  assert.deepEqual(ver()[0], ['Cobros', 'Auxiliar 4521.xlsx', 0]);
});

// Unlike the other tests, this one has both the client's folder and its mirror, so a file can
// exist in the first and not yet in the second.
test('lo que el cliente acaba de subir parece que llegó aunque falte copiarlo', () => {
  const casa = carpetaPasajera();
  const [cwd, cliente] = [join(casa, 'A'), join(casa, 'del cliente')];
  const espejo = join(casa, 'A (espejos)/2026/cliente');
  for (const una of [join(cwd, '_control'), join(cliente, 'Bancos')])
    mkdirSync(una, { recursive: true });
  const ejercicios = { 2026: { carpetas: { cliente }, espejos: { cliente: espejo } } };
  writeFileSync(join(cwd, '_control/alta.json'), JSON.stringify({ empresa: 'A', ejercicios }));
  const correr = (nombre: string, args: string[], entrada?: unknown) =>
    programa(nombre, args, { cwd, entrada }).dicho;
  const cierra = 'La balanza de diciembre';
  const papeles = [{ rubro: '5', nombre: 'Caja', estado: 'espera', nota: 'Falta', cierra }];
  const rubros = [{ clave: '5', nombre: 'Cinco' }];
  const subir = (ruta: string) => {
    writeFileSync(join(cliente, ruta), 'x');
    // A fixed date in 2001, far older than the request. The arrival therefore cannot be told from
    // the modification time; it has to come from the file not having been there before.
    utimesSync(join(cliente, ruta), 1e9, 1e9);
  };
  // Gives undefined when no paper has a candidate, which is how the checks below say that nothing
  // seems to have arrived.
  const parece = () => correr('esperas.py', ['revisar']).papeles[0];

  subir('Balanza diciembre anterior.xlsx');
  // The mirror is made before the request is recorded, so this workbook is already known and must
  // not pass for an answer to it.
  correr('espejo_carpeta.py', ['cliente']);
  correr('avance.py', ['alcance', '--desde', '-'], { rubros, papeles });
  assert.equal(parece(), undefined);
  // Lo que ya estaba y sólo cambió de carpeta no acaba de llegar, ni antes de copiarse ni después.
  mkdirSync(join(cliente, 'Años anteriores'));
  const anterior = 'Balanza diciembre anterior.xlsx';
  renameSync(join(cliente, anterior), join(cliente, 'Años anteriores', anterior));
  assert.equal(parece(), undefined);
  correr('espejo_carpeta.py', ['cliente', '--sola']);
  assert.equal(parece(), undefined);
  subir('Bancos/Balanza diciembre.xlsx');
  const { ruta, mas, en_copia } = parece();
  // The file is found in the client's folder before any copy exists, hence en_copia false; it
  // turns true once the mirror runs again at the end.
  assert.deepEqual([ruta, mas, en_copia], ['Bancos/Balanza diciembre.xlsx', 0, false]);
  // De varios que se parecen igual se nombra siempre el mismo: lo que se lee en el panel no cambia solo.
  for (const letra of 'abcdefgh') subir(`Bancos/Balanza diciembre ${letra}.xlsx`);
  // Nine files now fit equally well. Four separate runs must name the same one, so the set of
  // names holds a single entry.
  const nombrados = new Set(Array.from({ length: 4 }, () => parece().ruta));
  assert.equal(nombrados.size, 1, [...nombrados].join());
  correr('espejo_carpeta.py', ['cliente']);
  assert.equal(parece().en_copia, true);
});

test('las visitas se recomiendan, se deciden y se abre la final, una vez', () => {
  const { cwd, correr } = auditoria();
  // Prints the wording como_va gives to one paper. The fields passed as an argument replace the
  // defaults, so an empty object asks about a paper still pending.
  const como = `
import json, sys
from pathlib import Path
from expediente import avance
from papeles.lista.programa import como_va
papel = {"rubro": "800", "nombre": "Hechos posteriores", "estado": "pendiente"}
print(como_va(Path("."), avance.leer(Path("."), "2026"), papel | json.loads(sys.argv[1])))`;
  const enSuPrograma = (va = {}) => python(['-c', como, JSON.stringify(va)], { cwd }).salida.trim();
  const plan = {
    preliminar: { desde: '2026-01', hasta: '2026-09', corte: '2026-09-30' },
    final: { desde: '2026-10', hasta: '2026-12' },
    papeles: [{ papel: 'Hechos posteriores', visita: 'final' }],
  };
  // The name starts with a dash so that it could be mistaken for an option; the check on abrio
  // further down shows that it is kept whole.
  const abrir = () => correr('visitas.py', ['abrir', '--visita', 'final', '--quien', '-Ana']);
  assert.match(abrir().falla!, /decidir las visitas/);
  // Each case replaces one field of a valid final visit: a month that is not a date, a month 13,
  // an end before the start, a day that February lacks, and a year at the far limit. Every refusal
  // must mention 2026-09.
  for (const mala of [
    { desde: 'enero' },
    { hasta: '2026-13' },
    { hasta: '2026-09' },
    { fecha: '2027-02-31' },
    { cierre: '9999-12-31' },
  ]) {
    const final = { ...plan.final, ...mala };
    assert.match(correr('visitas.py', ['recomendar', '--desde', '-'], { final }).falla!, /2026-09/);
  }
  // De una sola visita a dos, la final no queda abierta sin que la abra quien puede.
  const { final } = plan;
  correr('visitas.py', ['decidir', '--quien', 'Ana', '--desde', '-'], { final });
  const { sigue } = correr('visitas.py', ['recomendar', '--desde', '-'], plan).dicho;
  // Con otro nombre, ese papel se haría desde la preliminar.
  assert.match(sigue, /`visitas\.py decidir`.*no se llama así ningún papel: Hechos posteriores\./);
  // No plan is passed, so the one recommended just before is what gets decided.
  assert.equal(correr('visitas.py', ['decidir', '--quien', 'Ana']).dicho.abierta, 'preliminar');
  assert.equal(enSuPrograma(), 'Espera la visita final');
  const loDijo = { estado: 'espera', nota: 'Va en la visita final: al cierre.' };
  // A waiting paper whose note only says that it belongs to the final visit reads the same as a
  // pending one.
  assert.equal(enSuPrograma(loDijo), 'Espera la visita final');
  // Quien sólo mueve el día de una visita no dice otra vez qué papeles van en la final.
  const preliminar = { ...plan.preliminar, fecha: '2026-11-12' };
  correr('visitas.py', ['decidir', '--quien', 'Ana', '--desde', '-'], { preliminar, final });
  assert.equal(enSuPrograma(), 'Espera la visita final');
  // El asistente no la deja abierta quitando la otra.
  const delAsistente = { cwd, entrada: { final }, entorno: { VAREMO_VEDADO: '1' } };
  const quitar = ['decidir', '--quien', 'Ana', '--desde', '-'];
  assert.match(programa('visitas.py', quitar, delAsistente).falla!, /la abre el encargado/);
  // The first two notes wait for nothing but the opening, so those papers become pending. The
  // third names a missing document and must go on waiting.
  const notas = [
    'Va en la visita final: al cierre.',
    'Espera la visita final.',
    'Falta el kárdex.',
  ];
  const esperan = notas.map(nota => ({ rubro: '8', nombre: nota, estado: 'espera', nota }));
  const alcance = { rubros: [{ clave: '8', nombre: 'Inventarios' }], papeles: esperan };
  correr('avance.py', ['alcance', '--desde', '-'], alcance);
  assert.equal(abrir().dicho.ok, true);
  // Lo que sólo esperaba que se abriera ya se puede hacer.
  const { papeles } = correr('avance.py', ['ver']).dicho;
  assert.deepEqual(
    papeles.map(({ estado }: { estado: string }) => estado),
    ['pendiente', 'pendiente', 'espera'],
  );
  assert.equal(enSuPrograma(), 'Por hacer');
  assert.match(abrir().falla!, /ya está abierta/);
  const { abierta, abrio, decidida } = correr('visitas.py', ['ver']).dicho;
  // The plan still holds its one paper, although the decision that moved the date sent none.
  assert.deepEqual([abierta, abrio, decidida.papeles.length], ['final', '-Ana', 1]);
  // La que se recomienda después se pregunta, y ya decidida no, aunque la otra se decidiera con un reloj adelantado.
  const conReloj = `
import sys
from pathlib import Path
from expediente import visitas
casa, plan = Path(sys.argv[1]), {"final": {"desde": "2026-01", "hasta": "2026-12"}}
antes = visitas.decidir(casa, "2026", None, "Ana", "2099-10-01T18:00:00.000Z")["decidida"]["fecha"]
recomendada = visitas.recomendar(casa, "2026", plan)["fecha"]
print(antes < recomendada < visitas.decidir(casa, "2026", None, "Ana")["decidida"]["fecha"])`;
  assert.equal(python(['-c', conReloj, cwd]).salida, 'True\n');
  // Al mover después la final, la preliminar que ya se hizo sigue: lo suyo todavía se completa.
  const movida = correr('visitas.py', ['decidir', '--quien=Ana', '--desde=-'], { final }).dicho;
  // The same partial plan was refused before the opening. Now the final visit stays open and the
  // preliminary one is kept with its date.
  assert.deepEqual([movida.abierta, movida.decidida.preliminar], ['final', preliminar]);

  // Semanas después, cuando llega la balanza del cierre, todavía se sabe cuáles se completan.
  const archivo = join(cwd, '_control/avance.json');
  const avance = JSON.parse(readFileSync(archivo, 'utf8'));
  const hecho = { estado: 'revisado', corrida: '20260930-100000' };
  avance.ejercicios[2026].rubros = [
    { clave: '100', nombre: 'Planeación' },
    { clave: '500', nombre: 'Efectivo', cuentas: [{ cuenta: '1102 Bancos', saldo: 1 }] },
  ];
  // Only Conciliaciones is expected back. Memorándum sits in an area without accounts, and the run
  // of Arqueo is dated 2099, long after the final visit was opened.
  avance.ejercicios[2026].papeles = [
    { rubro: '100', nombre: 'Memorándum', ...hecho },
    { rubro: '500', nombre: 'Conciliaciones', ...hecho },
    { rubro: '500', nombre: 'Arqueo', ...hecho, corrida: '20990101-100000' },
  ];
  writeFileSync(archivo, JSON.stringify(avance));
  assert.deepEqual(correr('visitas.py', ['ver']).dicho.por_completar, [
    { rubro: '500', papel: 'Conciliaciones' },
  ]);

  // Desde una ventana que todavía no sabe que se cerró.
  avance.ejercicios[2026].legajo = { cerrado: '2027-05-20T18:00:00.000Z' };
  // Put back to the preliminary visit so that the refusal comes from the closed folder and not
  // from the visit being open already.
  avance.ejercicios[2026].visitas.abierta = 'preliminar';
  writeFileSync(archivo, JSON.stringify(avance));
  assert.match(abrir().falla!, /ya se cerró/);
});

test('el día de cada visita se pregunta, y no se pierde al decidir otra cosa del plan', () => {
  const { correr } = auditoria();
  const preliminar = { desde: '2026-01', hasta: '2026-09' };
  const final = { desde: '2026-10', hasta: '2026-12' };
  // Without a plan neither the option nor any input is sent, and the program decides on what it
  // already has.
  const decidir = (plan?: object) =>
    correr('visitas.py', ['decidir', '--quien=Ana', ...(plan ? ['--desde=-'] : [])], plan).dicho;
  // The third value tells whether the reply still asks for something; it is false once both days
  // are known.
  const dias = (plan?: object) => {
    const { decidida, sigue } = decidir(plan);
    return [decidida.preliminar.fecha, decidida.final.fecha, Boolean(sigue)];
  };
  assert.match(decidir({ preliminar, final }).sigue, /qué día empieza.*preliminar y la final/);
  dias({ preliminar: { ...preliminar, fecha: '2026-10-20' }, final });
  const losDos = ['2026-10-20', '2027-02-15', false];
  // The preliminary visit is sent without its day, and the one decided on the previous call stays.
  assert.deepEqual(dias({ preliminar, final: { ...final, fecha: '2027-02-15' } }), losDos);
  const papeles = [{ papel: 'Inventario', visita: 'final' }];
  correr('visitas.py', ['recomendar', '--desde=-'], { preliminar, final, papeles });
  assert.deepEqual(dias(), losDos);
  // Se pospuso sin decir para cuándo.
  const sinDia = { preliminar, final: { ...final, fecha: null } };
  assert.deepEqual(dias(sinDia), ['2026-10-20', undefined, true]);
  // Una que se liquidó cierra a medio mes, aunque al mover un día no se diga otra vez.
  const acabo = (mas: object) =>
    decidir({ preliminar, final: { ...final, ...mas } }).decidida.final.cierre;
  // The three run in order on the same plan. The closing day survives a change of date, but ending
  // in November instead of December drops it, since December 17 would then fall outside the
  // period.
  assert.deepEqual(
    [{ cierre: '2026-12-17' }, { fecha: '2027-02-20' }, { hasta: '2026-11' }].map(acabo),
    ['2026-12-17', '2026-12-17', undefined],
  );
});

test('lo que vence el día de la única visita no se va a la final si ahora hay otra antes', () => {
  const { cwd, correr } = auditoria();
  const decidir = (plan: object) =>
    correr('visitas.py', ['decidir', '--quien', 'Ana', '--desde', '-'], plan);
  const fecha = '2026-10-12';
  // A single visit covering the whole year, on the given day or on October 12.
  const laUnica = (dia = fecha) =>
    decidir({ final: { desde: '2026-01', hasta: '2026-12', fecha: dia } });
  const vence = () =>
    JSON.parse(readFileSync(join(cwd, '_control/pendientes.json'), 'utf8')).pendientes[0].vence
      .fecha;
  laUnica();
  correr('pendientes.py', ['nuevo', '--desde', '-'], {
    titulo: 'Falta un recibo',
    observado: 'No está en la carpeta',
    pregunta: '¿Existe?',
    fundamento: { cita: 'NIA 500, párrafo 6', por_que: 'Sin él no hay evidencia' },
    vence: { fecha },
  });
  const preliminar = { desde: '2026-01', hasta: '2026-09', fecha: '2026-10-15' };
  // El día de la final también se puede saber después.
  for (const dias of [['2027-01-20'], [null, '2027-01-20']]) {
    // Returns to a single visit, so each round starts from the same plan.
    laUnica();
    for (const dia of dias)
      decidir({ preliminar, final: { desde: '2026-10', hasta: '2026-12', fecha: dia } });
    assert.equal(vence(), fecha);
  }
  // Sin la de antes, lo de la final sí sigue a la que queda.
  decidir({ preliminar, final: { desde: '2026-10', hasta: '2026-12', fecha } });
  laUnica('2027-02-10');
  assert.equal(vence(), '2027-02-10');
});

test('el programa de trabajo en Excel sigue al avance sin tocar lo de la persona, y espera si está abierto', () => {
  const { cwd, correr } = auditoria();
  // The second name looks like a formula and must end up as text, which the type "s" of D3
  // confirms. The vertical tab comes out as a space.
  const papeles = ['Arqueo', '=HOY()'].map(nombre => ({
    rubro: '5',
    nombre,
    // Como se pega de Word.
    procedimientos: ['Contar', 'Comparar\vtodo'],
  }));
  correr('avance.py', ['alcance', '--desde', '-'], {
    rubros: [{ clave: '5', nombre: 'Caja' }],
    papeles,
  });
  correr('programa_trabajo.py', ['crear']);
  // El libro cupo en el disco y su nota no: pedido otra vez, es el mismo.
  rmSync(join(cwd, '_control/programa.json'));
  const libro = correr('programa_trabajo.py', ['crear']).dicho.libro;
  // Opens the workbook afresh in its own process, with l as the book and h as the active sheet.
  // Changes last only if the snippet saves them.
  const enExcel = (guion: string) =>
    python(
      [
        '-c',
        `from openpyxl import load_workbook; l=load_workbook(${JSON.stringify(libro)}); h=l.active; ${guion}`,
      ],
      { cwd },
    ).salida.trim();
  enExcel(`h['K2']='Lo mío'; l.save(${JSON.stringify(libro)})`);
  const suyo = ['--rubro', '5', '--nombre', 'Arqueo', '--estado', 'listo'];
  correr('avance.py', ['papel', ...suyo]);
  const sincronizar = () => correr('programa_trabajo.py', ['sincronizar']).dicho;
  // Excel leaves a file with this prefix beside a workbook that is open. While it looks recent
  // nothing is written, and the reply only says how many rows are due.
  writeFileSync(join(cwd, `~$${libro}`), '');
  assert.deepEqual(sincronizar(), { estado: 'abierto', por_anotar: 1 });
  writeFileSync(join(cwd, `~$${libro}`), '');
  // Dated to 1970, the same file counts as a leftover and no longer blocks writing.
  utimesSync(join(cwd, `~$${libro}`), 1, 1);
  // Alguien lo guarda y lo cierra mientras se anota: lo suyo se queda.
  const guarda = `h['K3']='Lo último'; l.save(${JSON.stringify(libro)})`;
  // Wraps an inner function so that a person's save lands in the middle of the sync. The program
  // must notice, write nothing and answer as if the book were open; K3 then survives the next
  // sync.
  const entretanto = `from pathlib import Path; from papeles.lista import programa as p; antes = p._renglones
def _renglones(*de):
    ${guarda}
    return antes(*de)
p._renglones = _renglones; print(p.sincronizar(Path.cwd(), '2026'))`;
  assert.match(enExcel(entretanto), /'abierto', 'por_anotar': 1/);
  assert.equal(sincronizar().anotados, 1);
  assert.equal(sincronizar().por_anotar, 0);
  assert.equal(enExcel(`print(h['K3'].value)`), 'Lo último');
  // Row 1 holds the headings, so two papers make three rows. Column K is the person's and keeps
  // its text.
  assert.equal(
    enExcel(
      `print(h['E2'].value.split(chr(10)), h['F2'].value, h['G2'].is_date, h['K2'].value, h['D3'].data_type, h.max_row)`,
    ),
    "['1. Contar', '2. Comparar todo'] Terminado True Lo mío s 3",
  );

  // Uno de antes, sin esa columna: se agrega después de lo de la persona.
  enExcel(`h.delete_cols(5); l.save(${JSON.stringify(libro)})`);
  assert.equal(sincronizar().anotados, 2);
  assert.match(
    enExcel(`print(h['E2'].value, h['J2'].value, h['K2'].value)`),
    /^Terminado Lo mío 1/,
  );

  // A la empresa le corrigieron el nombre: impreso, cada página dice el de hoy.
  const alta = join(cwd, '_control/alta.json');
  const dicha = JSON.parse(readFileSync(alta, 'utf8'));
  // In an Excel footer an ampersand starts a code, and &3 would be read as a font size. The text
  // read back must still contain the ampersand and the M.
  writeFileSync(alta, JSON.stringify({ ...dicha, empresa: 'Ropa&3M, S.C.' }));
  assert.equal(sincronizar().anotados, 1);
  assert.equal(sincronizar().por_anotar, 0);
  assert.match(enExcel('print(h.oddFooter.left.text)'), /^Ropa&.*M, S\.C\. · Programa/);

  // Dañado, o con contraseña, se dice: nadie trabaja con una lista vieja.
  truncateSync(join(cwd, libro), 500);
  assert.equal(sincronizar().estado, 'no_abre');
});

test('en el programa de trabajo, los papeles de un área van juntos aunque entraran por partes', () => {
  const { cwd, correr } = auditoria();
  const papel = (rubro: string, nombre: string) => ({ rubro, nombre });
  // The papers of area 5 are given on both sides of the one of area 6, yet in the sheet Bancos
  // must come before Corte.
  correr('avance.py', ['alcance', '--desde', '-'], {
    rubros: ['5', '6'].map(clave => ({ clave, nombre: clave })),
    papeles: [papel('5', 'Arqueo'), papel('6', 'Corte'), papel('5', 'Bancos')],
  });
  correr('programa_trabajo.py', ['crear']);
  // El que alguien borró se arma otra vez.
  rmSync(join(cwd, 'Programa de trabajo 2026.xlsx'));
  const { libro } = correr('programa_trabajo.py', ['crear']).dicho;
  const leer = `from openpyxl import load_workbook; print(*(c.value for c in load_workbook(${JSON.stringify(libro)}).active['D']))`;
  assert.match(python(['-c', leer], { cwd }).salida, /Arqueo Bancos Corte/);

  // Le ponen portada, los datos de la empresa, otro título, una sola clave a un área y ninguna a otra y, abajo, quién la elaboró.
  const cambia = `from openpyxl import load_workbook; l=load_workbook(${JSON.stringify(libro)}); h=l.active
h.insert_rows(1, 3); h['A1']='Muestra'; h['D4']='Cédula'; h['E8']='Elaboró: Ana'; h.merge_cells('A5:A6'); h['A7']=None
h.title='Lista'; l.create_sheet('Portada', 0)['A1']='Muestra'; l.active=1; l.save(${JSON.stringify(libro)})`;
  python(['-c', cambia], { cwd });
  correr('avance.py', ['papel', '--rubro', '5', '--nombre', 'Bancos', '--estado', 'listo']);
  assert.equal(correr('programa_trabajo.py', ['sincronizar']).dicho.anotados, 2);
  assert.match(python(['-c', leer], { cwd }).salida, /Cédula Arqueo Bancos Corte None$/m);
  correr('avance.py', ['alcance', '--desde', '-'], { papeles: [papel('6', 'Compras')] });
  assert.equal(correr('programa_trabajo.py', ['sincronizar']).dicho.anotados, 1);
  // Index 7 is row 8, the signature's. It must stay put, and the new paper goes below it rather
  // than over it.
  const abajo = leer.replace(`active['D']`, `active['E'][7:8]`);
  assert.match(python(['-c', abajo], { cwd }).salida, /^Elaboró: Ana$/m);
  assert.match(python(['-c', leer], { cwd }).salida, /Corte None Compras$/m);

  // Lo que faltaba por contestar al aprobarlo deja de faltar.
  const suyo = join(cwd, '_control/avance.json');
  const avance = JSON.parse(readFileSync(suyo, 'utf8'));
  const aprobacion = { quien: 'Ana', fecha: '2026-10-09', pendientes: ['P1', 'P2'] };
  Object.assign(avance.ejercicios[2026].papeles[0], { estado: 'revisado', aprobacion });
  writeFileSync(suyo, JSON.stringify(avance));
  // P1 is resolved and P2 open, so of the two questions listed at approval only the open one may
  // still appear in column H.
  const pendientes = ['resuelta', 'abierta'].map((estado, n) => {
    return { id: `P${n + 1}`, ejercicio: '2026', estado, titulo: `La ${estado}` };
  });
  const registro = { version: 1, pendientes, materialidades: {} };
  writeFileSync(join(cwd, '_control/pendientes.json'), JSON.stringify(registro));
  correr('programa_trabajo.py', ['sincronizar']);
  const todo = leer.replace(`active['D']`, `active['H']`);
  assert.match(python(['-c', todo], { cwd }).salida, /por contestar: La abierta None/);
});

test('cada año tiene su programa de trabajo: lo del nuevo no se escribe en el de otro', () => {
  const { cwd, correr } = auditoria();
  const ejercicios = { 2025: {}, 2026: {} };
  writeFileSync(
    join(cwd, '_control/alta.json'),
    JSON.stringify({ empresa: 'Muestra', ejercicios }),
  );
  // Adds the year to every command, which keeps apart two years living in the same audit folder.
  const en = (ano: string, nombre: string, args: string[], entrada?: unknown) =>
    correr(nombre, [...args, '--ejercicio', ano], entrada).dicho;
  const libroDe = (ano: string) => `Programa de trabajo ${ano}.xlsx`;
  const comoVa = (ano: string) =>
    python(
      [
        '-c',
        `from openpyxl import load_workbook; print(load_workbook('${libroDe(ano)}').active['F2'].value)`,
      ],
      { cwd },
    ).salida.trim();
  for (const ano of ['2025', '2026'])
    en(ano, 'avance.py', ['alcance', '--desde', '-'], {
      rubros: [{ clave: '5', nombre: 'Caja' }],
      papeles: [{ rubro: '5', nombre: 'Arqueo' }],
    });
  // Only 2025 is marked finished, so the two workbooks can be told apart by their status cell.
  en('2025', 'avance.py', ['papel', '--rubro', '5', '--nombre', 'Arqueo', '--estado', 'listo']);
  en('2025', 'programa_trabajo.py', ['crear']);
  // Como quedaba antes: uno para todos los años.
  const registro = join(cwd, '_control/programa.json');
  // A record with one book and no year, pointing to 2025. Syncing 2026 must not write into that
  // book; it has to produce its own.
  writeFileSync(registro, JSON.stringify({ libro: libroDe('2025') }));

  assert.equal(en('2026', 'programa_trabajo.py', ['sincronizar']).estado, 'al_dia');
  // The 2026 workbook opens here although crear was never called for that year, so the sync itself
  // made it.
  assert.deepEqual([comoVa('2025'), comoVa('2026')], ['Terminado', 'Por hacer']);
  assert.equal(en('2026', 'programa_trabajo.py', ['crear']).libro, libroDe('2026'));
  assert.equal(en('2025', 'programa_trabajo.py', ['crear']).libro, libroDe('2025'));
});
