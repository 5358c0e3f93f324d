/*
 * Plays out what happens to shared audit work when a computer loses access, goes back to a backup,
 * is replaced by another, is invited again or changes hands. Each scenario sets up computers with
 * their own work folders, runs the real programs on them, passes along what they leave for the
 * team, and then reads avance.json, the legajo or the result of vuelta. The tests share one casa
 * and one nube, so they use different labels for their folders, and those that set quitada delete
 * it and run informar again before they end.
 */
import assert from 'node:assert/strict';
import { cpSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { paraElVisor } from '../../app/equipo/entre_compus/comun/visor.ts';
import { programaAparte, python } from '../de-prueba.ts';
import {
  CON_OTRO_RELOJ,
  type Compu,
  conReloj,
  type Dicho,
  ENTREGAR,
  juntar,
  llevar,
  loQueDeja,
  traer,
  unDespacho,
  visto,
} from './de-prueba.ts';

const { casa, compu, nube, conLoDeAna } = unDespacho();
/**
 * Takes the work folder as its argument, with the year fixed at 2026, and prints the summary as
 * JSON so that the tests can read avance.aprobados and avance.ya_cuenta from it.
 */
const RESUMEN = `
import json, sys
from pathlib import Path
from distancia.copias.contenido import solo_el_resumen
print(json.dumps(solo_el_resumen(Path(sys.argv[1]), "2026")))`;

test('lo que llevaba una compu a la que se le quitó el acceso lo sigue otra; lo que ya se aprobó en ella se queda, hasta que otra lo completa', async () => {
  const { ana, julian, suya: deAntes } = await conLoDeAna('perdida');
  const plan = {
    preliminar: { desde: '2026-01', hasta: '2026-09' },
    final: { desde: '2026-10', hasta: '2026-12' },
  };
  await ana.correr(['decidir', '--quien=Ana', '--desde=-'], plan, 'visitas.py');
  await ana.correr(['abrir', '--visita=final', '--quien=Ana'], undefined, 'visitas.py');
  const rubros = [{ clave: '500', cuentas: [{ cuenta: '1102 Bancos', saldo: 4_250_000 }] }];
  await ana.correr(['alcance', '--desde=-'], { rubros }, 'avance.py');
  // Gives undefined when that computer has nothing to complete, which is what Julián must get
  // while Ana still has access; afterwards it gives a list with the rubro and papel.
  const porCompletar = async (una: Compu) =>
    (await una.correr(['ver'], undefined, 'visitas.py')).por_completar;
  const hacer = ['papel', '--rubro=500', '--nombre=Corte de cheques', '--estado=elaborando'];
  await ana.correr(hacer, undefined, 'avance.py');
  const aprobar = ['aprobar', '--rubro=500', '--nombre=Bancos', '--quien=Ana', '--confirmado'];
  await ana.correr(aprobar, undefined, 'avance.py');
  const mejora = { rubro: '500', papel: 'Bancos', quien: 'Ana', texto: 'Falta la de marzo' };
  await ana.correr(['comentar', '--desde=-'], mejora, 'mejoras.py');
  // The ids come from both the finished papers and those still to do, two in total, so the end of
  // the test can see one drop out of contra_equipo while that of Bancos stays.
  const comparados = [...deAntes.papeles, ...deAntes.por_hacer].map(({ id }: Dicho) => ({ id }));
  const contra = { version: 1, ejercicios: { 2026: { papeles: comparados } } };
  ana.escribir('contra_equipo.json', contra);
  await juntar(ana, julian);
  // Reads avance.json again on each call, so the same function serves before and after the access
  // is taken away. The order is Bancos first, then Corte de cheques.
  const papeles = () =>
    julian.leer('avance.json').ejercicios[2026].papeles.map(({ estado }: Dicho) => estado);
  assert.deepEqual(papeles(), ['espera', 'espera']);
  assert.equal(await porCompletar(julian), undefined, 'mientras ella siga, lo completa ella');
  // Lo que Julián le contestó ya no le llega.
  const [pendiente] = deAntes.pendientes;
  await julian.responder({ compu: deAntes.compu, ...visto(pendiente), eleccion: 'asi' });

  // This is the live entry in the test's nube, changed in place: setting quitada takes the access
  // away and deleting it gives it back. Julián's computer has to run informar after each change,
  // and traer after that, before his papers are looked at.
  const suya = Object.values(nube().datos.despacho.compus).find(({ de }) => de === 'p2')!;
  const informar = () => julian.correr(['informar'], undefined, 'equipo.py');
  suya.quitada = '2026-10-12';
  await informar();
  await traer(julian);
  const { compus, cambiado, no_aplicadas: noAplicadas } = (await julian.vuelta()).espera;
  const [deAna] = compus;
  // Su copia ya no está: lo que se aprobó en ella lo cuenta la de Julián.
  const { salida } = python(['-c', RESUMEN, julian.trabajo], julian.opciones);
  const { aprobados, ya_cuenta: yaCuenta } = JSON.parse(salida).avance;
  // One approval is counted on Julián's side, and Ana's computer is listed in ya_cuenta, so the
  // same paper is not added a second time from her.
  assert.deepEqual([aprobados, yaCuenta], [1, [deAntes.compu]]);
  // Both values are taken before the next command, which puts Bancos at elaborando on Julián's
  // computer and would change them. They are compared further down, once the access has been given
  // back.
  const [quedan, faltan] = [papeles(), await porCompletar(julian)];
  const otraVez = ['--estado=elaborando', '--corrida=29990120-100000'];
  // The slice reuses the two arguments that name the paper, --rubro=500 and --nombre=Bancos, and
  // leaves out the action, the person and the confirmation that go with approving.
  await julian.correr(['papel', ...aprobar.slice(1, 3), ...otraVez], undefined, 'avance.py');
  // A third computer that exchanges folders with Julián and not with Ana, so what it shows about
  // Bancos has to come from him.
  const luis = compu('perdida', 'nube-auxiliar.json');
  await juntar(julian, luis);
  const deLuis = paraElVisor(await luis.correr(['visor'], undefined, 'equipo.py'), () => '');
  delete suya.quitada;
  await informar();
  assert.deepEqual(quedan, ['espera', 'pendiente']);
  assert.deepEqual(faltan, [{ rubro: '500', papel: 'Bancos' }]);
  assert.equal(deLuis.papeles['500|bancos']!.chip, 'En la compu de Julián Ortega');
  const dicho = cambiado.find(({ que }: Dicho) => que === 'sin_acceso');
  // The notice lists Corte de cheques, which was still being prepared, and not Bancos, which had
  // been approved and stays so. In the states above this is the difference between pendiente and
  // espera.
  assert.deepEqual(
    [dicho.de.persona, dicho.versiones],
    ['Ana Solís', [{ donde: 'Corte de cheques' }]],
  );
  const [sinLlegar] = noAplicadas;
  // The undelivered answer carries the same time as the notice about the lost access, so the two
  // can be told to belong to one event.
  assert.deepEqual([sinLlegar?.id, sinLlegar?.fecha], [pendiente.id, dicho.cuando]);
  assert.match(sinLlegar.razon, /se le quitó el acceso/);
  // Her open questions are gone from what Julián is waiting on, because nobody on that computer
  // can settle them any more, but the approved paper is still shown as hers.
  assert.deepEqual(
    [deAna.pendientes, deAna.preguntas, deAna.papeles.map((uno: Dicho) => uno.nombre)],
    [[], [], ['Bancos']],
  );
  // Lo que ella le pidió a su asistente ya nadie lo va a hacer.
  assert.equal(deAna.fondo.mejoras.at(-1).estado, 'no_aplica');
  // Con los del equipo se compara sólo el que todavía cuenta.
  assert.equal(comparados.length, 2);
  assert.deepEqual(deAna.fondo.contra_equipo.papeles, [{ id: deAna.papeles[0].id }]);
});

test('de una compu que ya no entra se dice una vez lo que ahí se preguntaba, aunque sus papeles ya estén aprobados', async () => {
  const { ana, julian, suya: deAna } = await conLoDeAna('aprobados');
  const aprobar = ['aprobar', '--rubro=500', '--nombre=Bancos', '--quien=Ana', '--confirmado'];
  await ana.correr(aprobar, undefined, 'avance.py');
  await juntar(ana, julian);
  // The answer is given before the access is taken away and is not carried to Ana, so it ends up
  // among those that did not reach her.
  await julian.responder({ compu: deAna.compu, ...visto(deAna.pendientes[0]), eleccion: 'asi' });
  const suya = Object.values(nube().datos.despacho.compus).find(({ de }) => de === 'p2')!;
  suya.quitada = '2026-10-12';
  await julian.correr(['informar'], undefined, 'equipo.py');
  await traer(julian);
  // Emptying solicitudes.json and bringing everything in again repeats the work with that record
  // lost. The notice must not be doubled by it, which the full list compared below would show.
  julian.escribir('solicitudes.json', {});
  await traer(julian);
  const { cambiado } = (await julian.vuelta()).espera;
  // Se preguntó otra vez, y ya se resolvió.
  const otraVez = { id: 'P1', ejercicio: '2026', estado: 'resuelta', titulo: 'Póliza' };
  // The same title and paper as the question Ana had left open, now resolved in Julián's own list.
  // From then on the notice stays but no longer names Póliza under quedaron.
  const pendientes = [{ ...otraVez, rubro: '500', papel: 'Bancos' }];
  julian.escribir('pendientes.json', { version: 1, materialidades: {}, pendientes });
  const despues = (await julian.vuelta()).espera.cambiado;
  // Volvió a entrar, y se le quitó otra vez.
  julian.escribir('pendientes.json', { version: 1, materialidades: {}, pendientes: [] });
  delete suya.quitada;
  await julian.correr(['informar'], undefined, 'equipo.py');
  await traer(julian);
  // A later date than the first removal, with an informar and a traer in between while the access
  // was back. Without that middle round Julián's computer would see one long absence instead of
  // two.
  suya.quitada = '2026-10-20';
  await julian.correr(['informar'], undefined, 'equipo.py');
  await traer(julian);
  const { cambiado: otra, no_aplicadas: noLlego } = (await julian.vuelta()).espera;
  // Una versión de antes lo dijo sin sus pendientes, y ya se leyó.
  const comun = julian.leer('en_comun.json');
  // Just the sin_acceso field is dropped from each entry; the rest of en_comun.json is written
  // back as it was, so the next traer finds a folder that lacks that record alone.
  for (const quien of Object.values<Dicho>(comun.ejercicios[2026].quienes)) delete quien.sin_acceso;
  julian.escribir('en_comun.json', comun);
  julian.escribir('solicitudes.json', { version: 1 });
  await traer(julian);
  const { cambiado: deAntes, no_aplicadas: yaLeida } = (await julian.vuelta()).espera;
  delete suya.quitada;
  await julian.correr(['informar'], undefined, 'equipo.py');
  // The four readings are joined in the order they were taken, so an extra notice in one of them
  // would lengthen the list and fail here. versiones is empty in all five because the only paper
  // was already approved, and quedaron is empty where the question had been resolved.
  assert.deepEqual(
    [...cambiado, ...despues, ...otra, ...deAntes].map((uno: Dicho) => [
      uno.que,
      uno.versiones,
      uno.quedaron,
    ]),
    [
      ['sin_acceso', [], ['Póliza']],
      ['sin_acceso', [], []],
      ['sin_acceso', [], ['Póliza']],
      ['sin_acceso', [], []],
      ['sin_acceso', [], ['Póliza']],
    ],
  );
  // The later time is what sets the second notice apart from the first; with the same one, having
  // read the first would hide the second.
  assert.ok(otra[0].cuando > cambiado[0].cuando, 'lo de la segunda vez no se ha leído');
  assert.equal(noLlego[0].fecha, otra[0].cuando);
  // The whole list is compared, fecha included, so rebuilding the notice must not give the
  // undelivered answer a new time and bring it up again.
  assert.deepEqual(yaLeida, noLlego, 'lo que no le llegó ya se había dicho');
});

test('lo que llevaba una compu que ya no entra vuelve a estar por hacer, aunque alguien haya quitado su carpeta', async () => {
  const { ana, julian, suya } = await conLoDeAna('sin-carpeta');
  const hacer = ['papel', '--rubro=500', '--nombre=Corte de cheques', '--estado=elaborando'];
  await ana.correr(hacer, undefined, 'avance.py');
  await ana.correr(['informar'], undefined, 'equipo.py');
  await juntar(ana, julian);
  // Her folder as Julián's computer sees it. Deleting it leaves him with no copy of what she had
  // published, so what he knows of her papers has to come from what his computer had already taken
  // in.
  const carpeta = join(julian.equipo, 'Varemo (para el equipo)', '2026', suya.compu);
  rmSync(carpeta, { recursive: true });
  // Refreshes Julián's knowledge of who has access before bringing the papers in, then looks at
  // the second paper, Corte de cheques, which Ana had begun but not finished.
  const comoVa = async () => {
    await julian.correr(['informar'], undefined, 'equipo.py');
    await traer(julian);
    return julian.leer('avance.json').ejercicios[2026].papeles[1].estado;
  };
  const deAna = Object.values(nube().datos.despacho.compus).find(({ de }) => de === 'p2')!;
  // A missing folder alone proves nothing about access, so while she can still enter the paper
  // remains at espera. The same missing folder with quitada set gives pendiente.
  const siEntra = await comoVa();
  deAna.quitada = '2026-10-12';
  const yaNo = await comoVa();
  delete deAna.quitada;
  // The result is not used: this round lets Julián's computer learn that the access is back before
  // the next test starts.
  await comoVa();
  assert.deepEqual([siEntra, yaNo], ['espera', 'pendiente']);
});

test('lo que se aprobó en una compu que ya no entra sigue aprobado aunque OneDrive traiga otra vez lo viejo de ella', async () => {
  const { ana, julian, suya } = await conLoDeAna('vieja');
  await juntar(ana, julian);
  // What Ana's computer has left, as it stands in Julián's folder before the approval. It is set
  // aside here to be put back later over the newer one.
  const deElla = loQueDeja(julian, suya.compu);
  const vieja = join(casa, 'vieja de ana');
  cpSync(deElla, vieja, { recursive: true });
  const aprobar = ['aprobar', '--rubro=500', '--nombre=Bancos', '--quien=Ana', '--confirmado'];
  await ana.correr(aprobar, undefined, 'avance.py');
  await juntar(ana, julian);
  // Julián's computer has to take in the approval at this point, while the good copy is still
  // there; once the old files are back, nothing in them says that Bancos was approved.
  await julian.vuelta();
  const deAna = Object.values(nube().datos.despacho.compus).find(({ de }) => de === 'p2')!;
  deAna.quitada = '2026-10-12';
  await julian.correr(['informar'], undefined, 'equipo.py');
  // cpSync overwrites files of the same name, so this leaves her folder saying what it said before
  // the approval, as a late synchronisation would. It happens after the removal and before traer.
  cpSync(vieja, deElla, { recursive: true });
  await traer(julian);
  delete deAna.quitada;
  await julian.correr(['informar'], undefined, 'equipo.py');
  const [bancos] = julian.leer('avance.json').ejercicios[2026].papeles;
  // de_otra must still point at Ana's computer: the paper is kept as her approved one, not taken
  // over by Julián or sent back to be done.
  assert.deepEqual([bancos.estado, bancos.de_otra], ['espera', suya.compu]);
});

/** Se anota para cuándo se prometió el informe, se fecha y se cierra el legajo. */
const CERRAR = `
import sys
from pathlib import Path
from expediente import avance, legajo
casa, quien, cuando = Path(sys.argv[1]), "Ana Solís", "2027-03-28T18:00:00.000Z"
with avance.cambiar(casa, "2026") as del_ano:
    avance.agregar_papel(del_ano, "500", "Inversiones")
    fechado = {"fecha": "2027-03-28", "quien": quien, "anotado": cuando}
    legajo.anotar(casa, "2026", del_ano, "fechar", quien, {"fechado": fechado})
    legajo.anotar(casa, "2026", del_ano, "cerrar", quien, {"cerrado": cuando, "cerro": quien, "huella": "9f"})`;

test('de un legajo cerrado, lo que llevaba una compu a la que después se le quitó el acceso se queda como se cerró', async () => {
  const { ana, julian } = await conLoDeAna('cerrada');
  await juntar(ana, julian);
  assert.equal(python(['-c', CERRAR, ana.trabajo], ana.opciones).salida, '');
  // The closing has to reach Julián before the access is taken away. The removal is dated
  // 2027-04-12, after the closing of 2027-03-28, so it comes too late to change anything.
  await juntar(ana, julian);
  const suya = Object.values(nube().datos.despacho.compus).find(({ de }) => de === 'p2')!;
  suya.quitada = '2027-04-12';
  await julian.correr(['informar'], undefined, 'equipo.py');
  await traer(julian);
  const { compus, cambiado } = (await julian.vuelta()).espera;
  delete suya.quitada;
  await julian.correr(['informar'], undefined, 'equipo.py');
  const [bancos] = julian.leer('avance.json').ejercicios[2026].papeles;
  // No aprobar is run in this test, so it is the closed legajo that holds Bancos at espera; in an
  // open one, a paper left unapproved by such a computer goes back to pendiente. For the same
  // reason cambiado is empty.
  assert.equal(bancos.estado, 'espera');
  assert.deepEqual([compus[0].papeles.map((uno: Dicho) => uno.nombre), cambiado], [['Bancos'], []]);
});

/**
 * Goes together with replacing the work folder by an older copy. The folder alone would go back
 * while the sellos still told of today, and the case to try is a computer that has gone back
 * entirely.
 */
const SIN_SUS_SELLOS =
  'import sys; from pathlib import Path; from expediente import sellos; sellos.olvidar(Path(sys.argv[1]))';

test('si una compu entera regresa a ayer, sabe lo que ella misma dejó dicho hoy: no le escribe al legajo que cerró', async () => {
  const { ana } = await conLoDeAna('ayer');
  // The first traer comes before the copy and the second after the closing, so yesterday's folder
  // knows nothing of it while the shared folder does. That shared trace is what the computer must
  // learn from.
  await traer(ana);
  const ayer = join(casa, 'como estaba ayer');
  cpSync(ana.trabajo, ayer, { recursive: true });
  assert.equal(python(['-c', CERRAR, ana.trabajo], ana.opciones).salida, '');
  await traer(ana);
  // The folder is removed first because cpSync merges: without this, files created after the copy
  // would survive and the computer would not really be back at yesterday.
  rmSync(ana.trabajo, { recursive: true });
  cpSync(ayer, ana.trabajo, { recursive: true });
  python(['-c', SIN_SUS_SELLOS, ana.trabajo]);

  // Aunque lo primero que haga sea dejar lo que sabe.
  await ana.correr(['publicar', '--json'], undefined, 'en_equipo.py');
  const armado = await ana.correr(['armar', '--json'], undefined, 'legajo.py');
  assert.deepEqual(armado.cambiando, ['Cierre del legajo.docx']);
  await traer(ana);
  const { papeles, legajo } = ana.leer('avance.json').ejercicios[2026];
  // Inversiones was added by the same script that closed the legajo, after the copy was made.
  // Finding it again, along with who closed, shows that both were recovered from what the computer
  // had left outside its work folder.
  assert.ok(papeles.some((uno: Dicho) => uno.nombre === 'Inversiones'));
  assert.equal(legajo.cerro, 'Ana Solís');
});

test('si una compu regresa a antes de que se aprobara un papel, en todas se dice cuál, hasta que se aprueba otra vez', async () => {
  const { ana, julian } = await conLoDeAna('sin aprobar otra vez');
  const [papel] = ana.leer('avance.json').ejercicios[2026].papeles as [Dicho];
  assert.equal(papel.estado, 'listo');
  const ayer = join(casa, 'antes de aprobar');
  await juntar(ana, julian);
  // Taken after the exchange and before the approval, so the copy holds Bancos at listo, as
  // checked above.
  cpSync(ana.trabajo, ayer, { recursive: true });
  const aprobar = ['aprobar', `--rubro=${papel.rubro}`, `--nombre=${papel.nombre}`, '--confirmado'];
  await ana.correr([...aprobar, '--quien=Ana'], undefined, 'avance.py');
  await juntar(ana, julian);
  // Exchanges the folders first and then asks both computers, returning their deshecha notices
  // with Ana's in position 0 and Julián's in position 1. undefined means that computer has nothing
  // of the kind to say.
  const seDice = async () => {
    await juntar(ana, julian);
    const vueltas = [await ana.vuelta(), await julian.vuelta()];
    return vueltas.map(({ espera }) =>
      espera.cambiado.find((uno: Dicho) => uno.que === 'deshecha'),
    );
  };
  assert.deepEqual(await seDice(), [undefined, undefined]);

  rmSync(ana.trabajo, { recursive: true });
  cpSync(ayer, ana.trabajo, { recursive: true });
  python(['-c', SIN_SUS_SELLOS, ana.trabajo]);
  // Both name the same paper and who had approved it; they differ in mia, which is true for n = 0,
  // the computer that went back, and false for Julián's.
  for (const [n, dicho] of (await seDice()).entries())
    assert.deepEqual(
      [dicho?.mia, dicho?.versiones],
      [n === 0, [{ donde: papel.nombre, aqui: 'Ana Solís' }]],
    );
  await ana.correr([...aprobar, '--quien=Ana'], undefined, 'avance.py');
  assert.deepEqual(await seDice(), [undefined, undefined]);
});

/** La auditoría de Ana, como está hoy, en una compu nueva de ella. */
function enOtraCompu(ana: Compu, prueba: string): Compu {
  // The copy holds Ana's work as of the moment of the call: whatever she does later is missing
  // from it, which is how the tests place events after the backup. Ana's own computer is left
  // untouched and can go on working.
  const nueva = compu(prueba, 'nube-encargada.json');
  // Read before the copy, which brings Ana's alta.json along and overwrites this one; it is
  // written back right after.
  const alta = nueva.leer('alta.json');
  cpSync(ana.trabajo, nueva.trabajo, { recursive: true });
  nueva.escribir('alta.json', alta);
  // Everything in Ana's nube settings is kept except compu, so the new computer acts for the same
  // person under another name. It gets a settings file of its own, since writing to Ana's would
  // change her computer too.
  const config = JSON.parse(readFileSync(ana.entorno.VAREMO_NUBE, 'utf8'));
  nueva.entorno.VAREMO_NUBE = join(casa, `${prueba}.json`);
  writeFileSync(nueva.entorno.VAREMO_NUBE, JSON.stringify({ ...config, compu: prueba }));
  return nueva;
}

/**
 * Prints one line per earlier computer of this person, with the names of its papers that still
 * count. A result of ['Bancos'] therefore also says that there is exactly one such computer.
 */
const SIGUEN = `
import sys
from pathlib import Path
from cimientos.nube import acceso
from equipo.entre_compus.estados import los_de_antes
from equipo.entre_compus.lugar import huella_de
from equipo.entre_compus.notas import sus_nombres
from equipo.entre_compus.sin_acceso import siguen_valiendo
trabajo, suyo = Path(sys.argv[1]), acceso.leer()
for una in los_de_antes(trabajo, suyo.llave, huella_de(trabajo, suyo), "2026", sus_nombres(suyo)):
    print([uno["nombre"] for uno in siguen_valiendo(trabajo, una)])`;

/** El papel, con dónde firmarlo. */
const CON_LUGAR = ENTREGAR.replace(
  'libro.save',
  'for una in ("Revisó", "Aprobó"): libro.active.append([una])\nlibro.save',
);

test('lo que se aprobó después del respaldo se aprueba otra vez en la compu nueva, y en el legajo queda una sola copia', async () => {
  const ana = compu('aprobada', 'nube-encargada.json');
  assert.equal(python(['-c', CON_LUGAR, ana.trabajo]).salida, '');
  const armar = async (una: Compu) => una.correr(['armar', '--json'], undefined, 'legajo.py');
  await armar(ana);
  await traer(ana);
  const nueva = enOtraCompu(ana, 'aprobada otra vez');
  const bancos = ['--rubro=500', '--nombre=Bancos', '--quien=Ana Solís', '--confirmado'];
  const reloj = join(casa, 'reloj.py');
  writeFileSync(reloj, CON_OTRO_RELOJ);
  // Approves, builds the legajo and publishes, in that order, with the clock moved by adelanta.
  // Each step must end without falla, so a refused approval stops the test here and not in a later
  // comparison. The new computer uses 600 against 300 for the lost one, which makes its approval
  // the later of the two.
  const aprobar = async (una: Compu, adelanta: number) => {
    const correr = conReloj(reloj, adelanta, una);
    for (const [programa, ...args] of [
      ['avance.py', 'aprobar', ...bancos],
      ['legajo.py', 'armar', '--json'],
      ['del_equipo.py', 'vuelta', '--json', '--trabajo', una.trabajo],
    ] as const)
      assert.equal((await correr(programa, args)).falla, null);
  };
  // El reloj de la que se perdió iba adelante: no es que siga trabajando.
  await aprobar(ana, 300);
  // What the lost computer left after the backup reaches the new one here. Without it the new one
  // could not know that Bancos had already been approved.
  llevar(ana, nueva);
  await nueva.vuelta();
  // Se dice que ya se había aprobado. Ni eso ni su firma son una corrección, tampoco en la que repitió el sincronizador.
  const legajo = join(nueva.equipo, 'Legajo 2026 (Varemo)/500 BANCOS');
  const repetida = join(legajo, 'Bancos (1).xlsx');
  cpSync(join(legajo, 'Bancos.xlsx'), repetida);
  const ya = { papel: 'Bancos (500)', archivo: 'Bancos.xlsx', aprobada: true };
  // armar runs twice with the repeated file in place: the first time it reports the approved copy
  // it found, the second time nothing. The notice is thus given once, and the file ending in (1)
  // is never reported.
  for (const otras of [[ya], []]) assert.deepEqual((await armar(nueva)).otras, otras);
  rmSync(repetida);
  // Si a la de antes se le quita el acceso, lo suyo vale hasta que aquí se aprueba otra vez.
  const siguen = () => python(['-c', SIGUEN, nueva.trabajo], nueva.opciones).salida.trim();
  assert.equal(siguen(), "['Bancos']");
  await aprobar(nueva, 600);
  // Once the paper is approved here, the earlier computer's approval stops counting, so the same
  // paper is not valid in two places.
  assert.equal(siguen(), '[]');
  const copias = readdirSync(legajo);
  assert.deepEqual(copias, ['Bancos.xlsx']);
});

test('quien trabaja sin despacho sigue en otra compu con la carpeta que copió a un disco, y lo del legajo sigue siendo suyo', async () => {
  const { trabajo, equipo, leer, escribir } = compu('sin despacho', 'nube-encargada.json');
  assert.equal(python(['-c', ENTREGAR, trabajo]).salida, '');
  const avance = leer('avance.json');
  // The final visit is opened by writing avance.json directly, before the first computer builds
  // the legajo.
  avance.ejercicios['2026'].visitas = { abierta: 'final' };
  escribir('avance.json', avance);
  // Runs one action in the given folder with VAREMO_NUBE naming a file meant not to exist, which
  // is how working without a despacho is set up. What is passed in llaves is added to the
  // environment of that run alone.
  const correr = async (cwd: string, programa: string, accion: string, llaves = {}) => {
    const entorno = { VAREMO_NUBE: 'no-hay.json', ...llaves };
    assert.equal((await programaAparte(programa, [accion], { cwd, entorno })).falla, null);
  };
  // Cada compu tiene su llave, y junto a ella guarda lo que ha dejado.
  const suya = { VAREMO_SELLOS: join(equipo, '../la-descompuesta/sellos.json') };
  mkdirSync(dirname(suya.VAREMO_SELLOS));
  writeFileSync(suya.VAREMO_SELLOS, JSON.stringify({ llaves: ['ab'.repeat(32)] }));
  await correr(trabajo, 'legajo.py', 'armar', suya);
  const legajo = join(equipo, 'Legajo 2026 (Varemo)');
  const memorandum = join(legajo, 'Cierre del encargo/Memorándum de finalización.docx');
  // The bytes are kept before the second computer writes, to tell afterwards whether the document
  // was replaced.
  const deAntes = readFileSync(memorandum);
  const otra = `${trabajo} en otra`;
  cpSync(trabajo, otra, { recursive: true });
  const alta = join(otra, '_control/alta.json');
  // Changing the client's name makes the second memorandum differ from the first. If the text
  // stayed the same, the comparison at the end could not tell a rewritten document from one left
  // alone.
  writeFileSync(alta, readFileSync(alta, 'utf8').replace('Añil, S.A.', 'Añil Nueva, S.A.'));
  // The copied folder is received before the legajo is built, so that what is already there is
  // taken as its own.
  await correr(otra, 'sellos.py', 'recibir');
  await correr(otra, 'legajo.py', 'armar');
  // A single copy of Bancos, and a memorandum with new contents, show that the second computer
  // wrote over the first one's documents instead of treating them as somebody else's.
  assert.deepEqual(readdirSync(join(legajo, 'Por aprobar/500 BANCOS')), ['Bancos.xlsx']);
  assert.notDeepEqual(readFileSync(memorandum), deAntes);
});

/** El asistente lo hace otra vez. */
function rehacer(trabajo: string, corrida: string, saldo: string) {
  const otra = CON_LUGAR.replaceAll('20261009-170000', corrida).replace('4250000', saldo);
  const queda = `avance.poner_estado(del_ano["papeles"][0], "listo", corrida="${corrida}")`;
  const guion = `${otra.slice(0, otra.indexOf('    avance.agregar_rubro'))}    ${queda}`;
  assert.equal(python(['-c', guion, trabajo]).salida, '');
}

/** Lo que se le dice a quien firma, y si el legajo se deja cerrar. */
const AL_CERRAR = `
import sys
from datetime import date
from pathlib import Path
from expediente import Falla
from firma.caso import Caso
from firma.correcciones import sin_contestar
from firma.legajo.cerrar import _exigir_una_version
from fuentes.ligas import indice
trabajo = Path(sys.argv[1])
print(*sin_contestar(Caso(trabajo, "2026", date(2027, 2, 20))))
try:
    _exigir_una_version(trabajo, "2026", indice.casa(trabajo, "2026"))
except Falla as falla:
    print(falla)`;

test('de un aprobado que se corrigió y se aprobó otra vez después del respaldo, se dice cuál es la de antes, y no se cierran las dos', async () => {
  const ana = compu('corregida', 'nube-encargada.json');
  assert.equal(python(['-c', CON_LUGAR, ana.trabajo]).salida, '');
  const reloj = join(casa, 'reloj de la corregida.py');
  writeFileSync(reloj, CON_OTRO_RELOJ);
  // Returns what armar says in juntos, the papers it had to leave beside another version. vuelta
  // runs after armar, so what the other computer later receives includes the approval and its
  // place in the legajo.
  const aprobar = async (una: Compu, adelanta: number) => {
    const correr = conReloj(reloj, adelanta, una);
    const bancos = ['--rubro=500', '--nombre=Bancos', '--quien=Ana Solís', '--confirmado'];
    await correr('avance.py', ['aprobar', ...bancos]);
    const { dicho } = await correr('legajo.py', ['armar', '--json']);
    await correr('del_equipo.py', ['vuelta', '--json', '--trabajo', una.trabajo]);
    return dicho.juntos;
  };
  const corregir = ({ trabajo }: Compu, corrida: string) => rehacer(trabajo, corrida, '990000');
  // Two backups are kept: this one with Bancos still to be approved, and another below with it
  // approved but not yet corrected. Both are used to send the same computer back later on.
  const sinAprobar = join(casa, 'respaldo sin aprobar');
  cpSync(ana.trabajo, sinAprobar, { recursive: true });
  await aprobar(ana, 0);
  // Created after the first approval and before the correction, so it holds the approved paper
  // with the old balance. Ana then changes it to 990000 and approves again with her clock ahead.
  const nueva = enOtraCompu(ana, 'corregida otra vez');
  const respaldo = join(casa, 'respaldo de la corregida');
  cpSync(ana.trabajo, respaldo, { recursive: true });
  corregir(ana, '20261101-170000');
  await aprobar(ana, 300);
  llevar(ana, nueva);
  await nueva.vuelta();
  const { juntos } = await nueva.correr(['armar', '--json'], undefined, 'legajo.py');
  // Bancos.xlsx is the version approved later, so the older one is put beside it as Bancos
  // (2).xlsx, and despues names the file that came after it.
  const junto = { papel: 'Bancos (500)', archivo: 'Bancos (2).xlsx', despues: 'Bancos.xlsx' };
  assert.deepEqual(juntos, [junto]);
  // En la misma compu y en su mismo lugar, las dos son suyas: la de antes no se escribe encima.
  const regresar = (de: string) => {
    rmSync(ana.trabajo, { recursive: true });
    cpSync(de, ana.trabajo, { recursive: true });
  };
  regresar(respaldo);
  const enLaMisma = await ana.correr(['armar', '--json'], undefined, 'legajo.py');
  assert.deepEqual(enLaMisma.juntos, [junto]);
  // Si en el respaldo todavía estaba por aprobar, tampoco se dice que la otra la puso alguien más.
  regresar(sinAprobar);
  assert.deepEqual(await aprobar(ana, 0), [junto]);
  const alCerrar = () => python(['-c', AL_CERRAR, nueva.trabajo], nueva.opciones).salida.trim();
  // The first line comes from sin_contestar and the second from the Falla raised on closing. The
  // dot does not match a line break, so the two \n in the pattern hold each message to its own
  // line.
  assert.match(alCerrar(), /de “Bancos”,.+ no ha entrado.+\n.+Bancos\.xlsx” se aprobó después/);
  // Corregido aquí también, sobra la de allá.
  corregir(nueva, '20261201-170000');
  // The new computer's correction is the latest, with its clock at 600 against 300, so nothing
  // remains to be set beside a later version.
  assert.deepEqual(await aprobar(nueva, 600), []);
  // With nothing left in sin_contestar the first print gives an empty line, which trim removes, so
  // the refusal to close is now at the very start. It names the file that is left over.
  assert.match(alCerrar(), /^No se cerró: “500 BANCOS\/Bancos\.xlsx”/);
  // The extra file is deleted by hand, as the person who signs would do; only then do both checks
  // come out empty.
  rmSync(join(nueva.equipo, 'Legajo 2026 (Varemo)/500 BANCOS/Bancos.xlsx'));
  assert.equal(alCerrar(), '');
});

test('el que seguía por aprobar y se hace otra vez después de regresar la carpeta queda solo, y no se dice que se había aprobado', async () => {
  const ana = compu('sin hacer', 'nube-encargada.json');
  // Taken before the paper exists, so going back to it forgets both the paper and any delivery of
  // it.
  const antes = join(casa, 'respaldo sin hacer');
  cpSync(ana.trabajo, antes, { recursive: true });
  const armar = async () => (await ana.correr(['armar', '--json'], undefined, 'legajo.py')).juntos;
  // Sends the folder back and delivers the paper anew with the given run. The first eight digits
  // of the run become the balance, for example 20261101, so the contents differ each time and a
  // copy left from before would be noticed.
  const hacerOtraVez = (corrida: string) => {
    rmSync(ana.trabajo, { recursive: true });
    cpSync(antes, ana.trabajo, { recursive: true });
    const hecho = CON_LUGAR.replaceAll('20261009-170000', corrida).replace(
      '4250000',
      corrida.slice(0, 8),
    );
    assert.equal(python(['-c', hecho, ana.trabajo]).salida, '');
    return armar();
  };
  // The second pass finds the file left by the first one in the legajo. As nobody approved or
  // corrected it, it is replaced without a word, and the folder ends up with one file.
  for (const corrida of ['20261009-170000', '20261101-170000'])
    assert.deepEqual(await hacerOtraVez(corrida), []);
  const legajo = join(ana.equipo, 'Legajo 2026 (Varemo)/Por aprobar/500 BANCOS');
  assert.deepEqual(readdirSync(legajo), ['Bancos.xlsx']);

  // Lo que alguien le corrigió y ya había llegado a su papel sólo queda ahí: no se pisa ni se quita.
  const copia = join(legajo, 'Bancos.xlsx');
  const corregir =
    'import sys; from openpyxl import load_workbook as abrir; libro = abrir(sys.argv[1]); libro.active["B1"] = 7; libro.save(sys.argv[1])';
  assert.equal(python(['-c', corregir, copia]).salida, '');
  // This armar lets the hand correction reach the paper in the work folder. The bytes are read
  // after it, and they are what must survive when the folder goes back and the paper is made
  // again.
  await armar();
  const corregida = readFileSync(copia);
  const otra = 'Bancos (2).xlsx';
  assert.deepEqual(await hacerOtraVez('20261102-170000'), [
    { papel: 'Bancos (500)', archivo: otra },
  ]);
  await armar();
  // The sort puts the copy with (2) first because a space comes before a dot. The order is fixed
  // here so that it does not depend on how the folder is listed.
  assert.deepEqual(readdirSync(legajo).sort(), [otra, 'Bancos.xlsx']);
  assert.deepEqual(readFileSync(copia), corregida);
});

test('lo mismo en la misma compu y en otra carpeta, con las dos firmas de un riesgo puestas en el papel', async () => {
  const ana = compu('misma', 'nube-encargada.json');
  assert.equal(python(['-c', CON_LUGAR, ana.trabajo]).salida, '');
  const alta = ana.leer('alta.json');
  alta.ejercicios['2026'].socio_firma = { persona_id: 'p1', nombre: 'Julián Ortega' };
  ana.escribir('alta.json', alta);
  const avance = ana.leer('avance.json');
  for (const papel of avance.ejercicios['2026'].papeles) papel.riesgo = 'Ingresos';
  ana.escribir('avance.json', avance);
  // Copied with the socio and the risk already set but before any approval. It serves as the
  // backup for the 26th and as the other folder for the 27th, so nothing may be signed in it until
  // the last turn.
  const regresada = `${ana.trabajo} regresada`;
  cpSync(ana.trabajo, regresada, { recursive: true });
  const socio = { id: 'p1', nombre: 'Julián Ortega', rol: 'socio' };
  // Three rounds over one legajo: the first approval, the same folder taken back with its paper
  // made again, and the copy in another place. The rising dates make each approval later than the
  // one before.
  for (const [cwd, dia] of [
    [ana.trabajo, '24'],
    [ana.trabajo, '26'],
    [regresada, '27'],
  ] as const) {
    if (dia === '26') {
      // En su mismo lugar, el papel se hizo otra vez y dice lo mismo.
      rmSync(cwd, { recursive: true });
      cpSync(regresada, cwd, { recursive: true });
      rehacer(cwd, '20261225-170000', '4250000');
    }
    const en = { ...ana.opciones, cwd, hora: `2026-12-${dia}T18:00:00.000Z` };
    const aprobar = ['aprobar', '--rubro=500', '--nombre=Bancos', '--quien=Ana', '--confirmado'];
    const primera = await programaAparte('avance.py', aprobar, en);
    // With a risk on the paper one approval is not enough: the first answers that the socio is
    // missing, and the same command run with his account gives the second.
    assert.equal(primera.dicho.falta_el_socio, true);
    await programaAparte('avance.py', aprobar, { ...en, cuenta: socio });
    assert.equal((await programaAparte('legajo.py', ['armar', '--json'], en)).falla, null);
  }
  const copias = readdirSync(join(ana.equipo, 'Legajo 2026 (Varemo)/500 BANCOS'));
  // The three rounds say the same thing with different signatures, so the signatures alone must
  // not lead to a second copy.
  assert.deepEqual(copias, ['Bancos.xlsx']);
});

const LE_TOCABAN = `
import sys
from datetime import date
from pathlib import Path
from firma.caso import Caso
from firma.correcciones import esperan_en_las_demas
print(*esperan_en_las_demas(Caso(Path(sys.argv[1]), "2026", date(2027, 2, 20))))`;

test('quien firma sabe cuál pendiente suyo se anotó después del respaldo y se perdió, y sólo ése', async () => {
  const { ana, julian } = await conLoDeAna('olvidada');
  // Rewrites the list of pendientes through the given function and keeps the other fields of the
  // file, so each step below can say just what it changes.
  const dePendientes = (una: Compu, cambio: (unos: Dicho[]) => Dicho[]) => {
    const dato = una.leer('pendientes.json');
    una.escribir('pendientes.json', { ...dato, pendientes: cambio(dato.pendientes) });
  };
  dePendientes(ana, ([uno]) => [{ ...uno, resuelve: 'socio' }]);
  await juntar(ana, julian);
  // The new computer is created before P4 is noted, so that question exists on the old one and in
  // what Julián received, but not here.
  const nueva = enOtraCompu(ana, 'sin lo último');
  dePendientes(ana, ([uno]) => [uno, { ...uno, id: 'P4', titulo: '¿Es fraude?' }]);
  await juntar(ana, julian);
  // Julián's folder also carries what the old computer had left, and it is the way the new one can
  // learn about P4.
  llevar(julian, nueva);
  // Ya resuelto, el que regresó no se le dice a nadie: tampoco parece perdido.
  await nueva.vuelta();
  dePendientes(nueva, ([uno]) => [{ ...uno, estado: 'resuelta' }]);
  await juntar(nueva, julian);
  await julian.vuelta();
  for (const una of [nueva, julian])
    assert.match(
      python(['-c', LE_TOCABAN, una.trabajo], una.opciones).salida,
      /^[^“”]*, que ya no la lleva, quien firma no decidió “¿Es fraude\?”:[^“”]*$/,
    );
});

test('quien contestó algo que se aplicó después del respaldo sabe por qué le espera otra vez, hasta que se contesta', async () => {
  const { ana, julian, suya } = await conLoDeAna('deshecha');
  const nueva = enOtraCompu(ana, 'deshecha otra vez');
  // One full round: Julián answers the first open question, his answer travels to the given
  // computer, vuelta applies it there and the result comes back to him. It returns the answers
  // that he is told were not applied.
  const contestarle = async (una: Compu, { compu, pendientes }: Dicho) => {
    await julian.responder({ compu, ...visto(pendientes[0]), eleccion: 'asi' });
    llevar(julian, una);
    await una.vuelta();
    llevar(una, julian);
    return (await julian.vuelta()).espera.no_aplicadas;
  };
  // On the old computer the answer is applied normally. The copy was made before this, so there
  // the same question is still open, and its next vuelta brings it back to Julián.
  assert.deepEqual(await contestarle(ana, suya), []);
  llevar(julian, nueva);
  await nueva.vuelta();
  llevar(nueva, julian);
  const { compus, no_aplicadas: noAplicadas } = (await julian.vuelta()).espera;
  assert.match(noAplicadas[0].razon, /regresó de un respaldo/);
  // No es de lo que ella había dejado: con su hora, regresaría después de cada “Entendido”.
  assert.equal(noAplicadas[0].compu, null);
  // The question is taken from what Julián now sees of the new computer. Answering it once more
  // clears the explanation.
  assert.deepEqual(await contestarle(nueva, compus[0]), []);
});

test('si regresó en su misma compu, quien firma también sabe cuál pendiente se perdió, hasta que se anota otra vez', async () => {
  const { ana, julian } = await conLoDeAna('en la misma');
  const anotar = (...mas: Dicho[]) => {
    const dato = ana.leer('pendientes.json');
    ana.escribir('pendientes.json', { ...dato, pendientes: [...dato.pendientes, ...mas] });
  };
  // Built from an existing question, so it keeps its year and paper; only the title changes here,
  // and the id is given when it is noted.
  const fraude = { ...ana.leer('pendientes.json').pendientes[0], titulo: '¿Es fraude?' };
  const seDice = async () => {
    await ana.vuelta();
    llevar(ana, julian);
    await julian.vuelta();
    return [ana, julian].map(una => python(['-c', LE_TOCABAN, una.trabajo], una.opciones).salida);
  };
  const [respaldo, vieja] = [join(casa, 'su respaldo'), join(casa, 'lo viejo de ella')];
  cpSync(ana.trabajo, respaldo, { recursive: true });
  // Two different things are saved at the same moment: the work folder and what the computer had
  // left for the others. They are put back separately below.
  cpSync(loQueDeja(ana), vieja, { recursive: true });
  anotar({ ...fraude, id: 'P4', resuelve: 'socio' });
  await ana.vuelta();
  // Only the published files go back to the old ones, while the work folder still has P4. That is
  // not a return from a backup, and neither computer may say it is.
  cpSync(vieja, loQueDeja(ana), { recursive: true });
  for (const dicho of await seDice()) assert.doesNotMatch(dicho, /respaldo/);

  // Now it is the work folder that goes back, and P4 is lost from it although it had already been
  // published.
  rmSync(ana.trabajo, { recursive: true });
  cpSync(respaldo, ana.trabajo, { recursive: true });
  // Sigue dicho en las vueltas que siguen.
  await ana.vuelta();
  // A new question with another title does not stand in for the lost one, so both computers keep
  // saying it.
  anotar({ ...fraude, id: 'P101', titulo: 'Otra cosa' });
  for (const dicho of await seDice())
    assert.match(dicho, /que la regresó de su respaldo, quien firma no decidió “¿Es fraude\?”:/);
  // The id is P102 and not P4, with the same title and paper, and that is enough for the lost
  // question to count as noted again.
  anotar({ ...fraude, id: 'P102', estado: 'resuelta' });
  for (const dicho of await seDice()) assert.equal(dicho.trim(), '');
});

test('la auditoría que regresó de su respaldo en otra compu no cuenta dos veces, salvo que la de antes siga trabajando', async () => {
  const { ana, julian, suya: deAntes } = await conLoDeAna('respaldada');
  await ana.correr(['traer', '--json'], undefined, 'en_equipo.py');
  const nueva = enOtraCompu(ana, 'regresada');
  // Lo que se empezó después del respaldo se fue con la compu, y a ella ya no le llega lo que se le contesta.
  const hacer = ['papel', '--rubro=500', '--nombre=Corte de cheques', '--estado=elaborando'];
  // Done on the old computer after the copy was made, so the new one knows nothing of Corte de
  // cheques.
  await ana.correr(hacer, undefined, 'avance.py');
  await juntar(ana, julian);
  await julian.responder({
    compu: deAntes.compu,
    ...visto(deAntes.pendientes[0]),
    eleccion: 'asi',
  });

  // Gives one value per open question: true if it belongs to the old computer, false if to
  // another. A result of [false] means that the question is counted once, and from the new
  // computer.
  const esperan = ({ espera }: Dicho) =>
    espera.compus.flatMap((una: Dicho) => una.pendientes.map(() => una.compu === deAntes.compu));
  llevar(julian, nueva);
  const { compus } = (await nueva.vuelta()).espera;
  assert.deepEqual(
    compus.map((una: Dicho) => una.persona),
    ['Julián Ortega'],
  );
  await juntar(nueva, julian);
  const alla = await julian.vuelta();
  assert.deepEqual(esperan(alla), [false]);
  assert.match(alla.espera.no_aplicadas[0].razon, /pasó a otra compu/);
  assert.equal(alla.espera.cambiado.at(-1).que, 'en_otra_compu');
  const { papeles } = julian.leer('avance.json').ejercicios[2026];
  // Bancos is shown with the new computer's name, since it is there that the work goes on. Corte
  // de cheques has no de_otra and is back at pendiente, because it did not travel in the copy.
  assert.deepEqual(
    papeles.map((uno: Dicho) => uno.de_otra ?? uno.estado),
    [alla.espera.compus[0].compu, 'pendiente'],
  );

  // De lejos tampoco cuenta dos veces, aunque una de las que quedan esté apagada desde entonces.
  for (const una of [nueva, julian]) {
    const { salida } = python(['-c', RESUMEN, una.trabajo], una.opciones);
    assert.deepEqual(JSON.parse(salida).avance.ya_cuenta, [deAntes.compu]);
  }

  // Era una copia: la de antes sigue ahí, aunque no haya hecho nada nuevo.
  const hoy = alla.espera.compus[0].compu;
  const ano = 'Varemo (para el equipo)/2026';
  // Puts what the new computer left into the old one's shared folder, as the synchroniser would,
  // so that the old one learns there is another and can show that it is still in use.
  cpSync(join(nueva.equipo, ano, hoy), join(ana.equipo, ano, hoy), { recursive: true });
  await traer(ana);
  const suOtra = (await ana.vuelta()).espera.compus.find((una: Dicho) => una.compu === hoy);
  assert.equal(suOtra.tuya, true);
  const suEstado = (una: Compu) => join(loQueDeja(una, deAntes.compu), 'estado.json');
  // Just the old computer's estado.json reaches Julián, written after it heard of the new one.
  // That is enough for both to count, and sort puts false before true because it compares them as
  // text.
  cpSync(suEstado(ana), suEstado(julian));
  assert.deepEqual(esperan(await julian.vuelta()).sort(), [false, true]);
  // Al rato, lo que hace vuelve a ser suyo.
  const juntado = join(julian.trabajo, '_control/juntado_2026.txt');
  // Sets to 0 the number of seven or eight digits that ends the file, in place of waiting for time
  // to pass. The next traer then gives Corte de cheques back to the old computer.
  writeFileSync(juntado, readFileSync(juntado, 'utf8').replace(/ \d{7,8}$/, ' 0'));
  await traer(julian);
  assert.equal(julian.leer('avance.json').ejercicios[2026].papeles[1].de_otra, deAntes.compu);
});

test('a la compu que volvieron a invitar le llega lo que le contestaron, y sale lo que ella contestó', async () => {
  const { ana, julian, suya } = await conLoDeAna('otra vez');
  await ana.correr(['traer', '--json'], undefined, 'en_equipo.py');
  julian.escribir('pendientes.json', {
    version: 1,
    materialidades: {},
    pendientes: [
      { id: 'P9', ejercicio: '2026', estado: 'abierta', titulo: 'Caja', pregunta: '¿?' },
    ],
  });
  // Publishes P9, so that there is a question from Julián for Ana to answer before her computer is
  // invited again.
  await julian.vuelta();
  llevar(julian, ana);
  const [deJulian] = (await ana.vuelta()).espera.compus;
  const escribe = { ...visto(deJulian.pendientes[0]), eleccion: 'platica', texto: '¿Ya llegó?' };
  // Each one leaves an answer for the other: Ana's has to go out under her new name, and Julián's
  // was addressed to her old one.
  await ana.responder({ compu: deJulian.compu, ...escribe });
  await julian.responder({ compu: suya.compu, ...visto(suya.pendientes[0]), eleccion: 'asi' });

  const config = JSON.parse(readFileSync(ana.entorno.VAREMO_NUBE, 'utf8'));
  ana.entorno.VAREMO_NUBE = join(casa, 'otra-vez.json');
  // antes lists the old name, which ties the two together: through it the computer can claim
  // answers sent to the old one and show that earlier work is its own.
  const deHoy = { ...config, compu: 'compu-de-ana-otra-vez', antes: [config.compu] };
  writeFileSync(ana.entorno.VAREMO_NUBE, JSON.stringify(deHoy));
  llevar(julian, ana);
  const { aplicadas, espera } = await ana.vuelta();
  assert.deepEqual(
    aplicadas.map((una: Dicho) => [una.id, una.estado]),
    [['P3', 'aplicada']],
  );
  // Ana does not see her own former name as another computer that is waiting; Julián's is the only
  // one.
  assert.deepEqual(
    espera.compus.map((una: Dicho) => una.persona),
    ['Julián Ortega'],
  );
  await ana.correr(['traer', '--json'], undefined, 'en_equipo.py');
  llevar(ana, julian);
  const alla = await julian.vuelta();
  assert.deepEqual(
    alla.aplicadas.map((una: Dicho) => [una.id, una.estado]),
    [['P9', 'aplicada']],
  );
  const [hoy, ...mas] = alla.espera.compus;
  // Julián sees one computer, and its name is not the old one, so the new name has replaced it
  // instead of being added beside it.
  assert.deepEqual([mas, hoy.compu === suya.compu], [[], false], 'es una sola compu');
  assert.deepEqual(hoy.pendientes[0].respondida.estado, 'aplicada');
});

test('lo que alguien contestó sin internet no sale a nombre de quien llegó después a su compu', async () => {
  const { ana, julian, suya } = await conLoDeAna('otra persona');
  const config = JSON.parse(readFileSync(julian.entorno.VAREMO_NUBE, 'utf8'));
  const sinRed = join(casa, 'otra-persona.json');
  // A loopback address replaces that of the nube, so the answer cannot be delivered and stays
  // stored on Julián's computer.
  writeFileSync(sinRed, JSON.stringify({ ...config, url: 'http://127.0.0.1:9' }));
  julian.entorno.VAREMO_NUBE = sinRed;
  await julian.responder({ compu: suya.compu, ...visto(suya.pendientes[0]), eleccion: 'asi' });

  const deRosa = JSON.parse(readFileSync(join(casa, 'nube/nube.json'), 'utf8'));
  // The settings change to another person's while antes keeps the name this computer had. The work
  // folder, with the unsent answer in it, is still the same one.
  writeFileSync(sinRed, JSON.stringify({ ...deRosa, antes: [config.compu] }));
  julian.opciones.cuenta = { id: 'titular', nombre: 'Rosa Peña', rol: 'socio' };
  await julian.vuelta();
  const [negada] = Object.values<Dicho>(julian.leer('del_equipo.json').mandadas);
  // The answer is kept in mandadas with the reason for not sending it, instead of going out under
  // Rosa's name or vanishing.
  assert.equal(negada.negada, 'Julián Ortega ya no usa esa compu.');
  llevar(julian, ana);
  // Carrying the folder over afterwards changes nothing for Ana: no answer arrives, neither from
  // Julián nor from Rosa.
  assert.deepEqual((await ana.vuelta()).aplicadas, []);
});
