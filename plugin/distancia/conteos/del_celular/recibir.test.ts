import assert from 'node:assert/strict';
import { cpSync, existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { carpetaPasajera } from '../../../../app/cimientos/nucleo/principal/archivos.ts';
import { abrirNube } from '../../../../suplentes/nube/servidor.ts';
import { programaAparte, pythonAparte } from '../../../de-prueba.ts';
import { compusDe } from '../../../equipo/de-prueba.ts';
import { ALMACEN, auditoria, hacerExcel } from '../de-prueba.ts';

/** Como lo manda un celular. */
const MANDAR = `
import json, sys
from cimientos.nube.acceso import leer
from cimientos.nube.cifrado import huella, huella_de_empresa
from cimientos.nube.pedir import pedir
from distancia.conteos.del_celular import buzon
pedido, acceso = json.load(sys.stdin), leer()
uno = {"id": pedido["id"], "epoca": 1, "empresa": huella_de_empresa(acceso.llave, pedido["empresa"]),
       "compu": huella(acceso.llave, "compu", pedido["compu"])}
dicho = {**pedido["dicho"], **json.loads(pedido.get("mal_hecho", "{}"))}
pieza = buzon.cifrar(acceso, {**uno, **pedido.get("otro", {})}, dicho)
print(json.dumps(pedir(acceso, "/v1/conteos", {**uno, "pieza": pieza})))`;

const CASA = carpetaPasajera();
const NUBE = join(CASA, 'nube');
const nube = await abrirNube(NUBE);
after(() => nube.cerrar());
/**
 * The configuration file decides who is acting: switching `VAREMO_NUBE` is how one test plays
 * several people against the same cloud.
 */
const config = (cual: string) => ({ VAREMO_NUBE: join(NUBE, cual) });
const AQUI = config('nube-auxiliar.json');

/** Las de la compu que recibe: se anuncian todas juntas. */
const lleva: string[] = [];

/**
 * `lleva` keeps growing across tests, so when 'Cuatro' is set up the program announces four
 * folders: Uno, Dos, Tres and Cuatro. `empresa` must differ on each call, because `mandar` builds
 * its ids from it.
 */
async function compu(empresa: string) {
  const suya = auditoria({ empresa });
  const id = suya.lista();
  const { cwd } = suya;
  lleva.push('--trabajo', cwd);
  const anunciar = ['anunciar', ...lleva, '--json'];
  const { falla } = await programaAparte('auditorias.py', anunciar, { cwd, entorno: AQUI });
  assert.equal(falla, null);
  // The computer's own identifier is read from its configuration, since `mandar` has to address
  // each parcel to the computer that will receive it.
  const { compu } = JSON.parse(
    (
      await pythonAparte(['-c', 'import json,os;print(open(os.environ["VAREMO_NUBE"]).read())'], {
        entorno: AQUI,
      })
    ).salida,
  );
  let van = 0;
  const mandar = async (dicho: object, mas: object = {}, de = 'nube-socio.json') => {
    van += 1;
    // Gives 32 hex digits that differ on each send: 'Uno1' becomes 556e6f31 followed by 24 zeros.
    // Keeping the last 32 means a long name loses its beginning and not the counter.
    const unico = Buffer.from(`${empresa}${van}`).toString('hex').padEnd(32, '0').slice(-32);
    // `toma` can be overridden from `dicho`, and `compu` from `mas`. `otro` alters only the data
    // used to encrypt the parcel, not what the request declares outside it; `mal_hecho` is JSON
    // text merged into `dicho` on the Python side.
    const entrada = { id: unico, empresa, compu, dicho: { toma: id, ...dicho }, ...mas };
    const { codigo, salida } = await pythonAparte(['-c', MANDAR], { entrada, entorno: config(de) });
    // A failed send returns the program's output instead of throwing, so a test can match the
    // refusal message; callers that ignore the result will not notice a failure.
    return codigo === 0 ? unico : salida;
  };
  // Always runs with this computer's identity, whoever sent the counts. The audit's own folder
  // goes first and `otras` are added to the same run.
  const recibir = async (otras: string[] = [], mas: object = {}) => {
    const trabajos = [cwd, ...otras].flatMap(una => ['--trabajo', una]);
    const args = ['recibir', '--json', ...trabajos];
    const { dicho } = await programaAparte('toma_nube.py', args, { entorno: AQUI, ...mas });
    return dicho;
  };
  return { ...suya, id, mandar, recibir };
}
/**
 * Counts what waits in the whole cloud, not just for one audit; the fallback covers the time
 * before anything has been sent.
 */
const esperan = () => Object.keys(nube.datos.despacho.conteos ?? {}).length;

test('vale lo que se contó después, no lo que llegó después; y la nube lo borra hasta que quedó', async () => {
  const { contar, correr, cwd, leer, id, mandar, recibir, ver } = await compu('Uno');
  const hace = (horas: number) => new Date(Date.now() - horas * 3_600_000).toISOString();
  const foto = Buffer.from([0xff, 0xd8, 0xff, 1]).toString('base64');
  await mandar({ renglon: 1, contado: '7', nota: 'Sin señal', foto, cuando: hace(2) });
  await mandar({ renglon: 2, contado: '9.5', cuando: '2999-01-01T00:00:00Z' });
  const tarima = { cosa: { descripcion: 'Tarima', contado: '3' }, cuando: hace(1) };
  await mandar(tarima, {}, 'nube.json');
  // Se contó otra vez aquí antes de que llegara.
  contar(id, 1, '8');
  // The local count of 8 does not go through the cloud, so only the three sent parcels wait.
  assert.equal(esperan(), 3);
  // Éste iba a una compu que se perdió antes de recibirlo.
  const perdida = { compu: 'la perdida' };
  await mandar({ renglon: 3, contado: '480' }, perdida);
  // Y éste, a una lista que sólo ella tenía: la puede traer la que regrese de su respaldo.
  const sinLista = await mandar({ toma: 't-00000000', renglon: 1, contado: '5' }, perdida);
  // El año pasado de la misma empresa está en otra carpeta.
  const otroAno = join(CASA, 'Año pasado');
  mkdirSync(join(otroAno, '_control'), { recursive: true });
  const suAlta = { empresa: 'Uno', ejercicios: { 2025: {} } };
  writeFileSync(join(otroAno, '_control/alta.json'), JSON.stringify(suAlta));
  const dicho = await recibir([otroAno]);
  // The four received are renglones 1, 2 and 3 plus the tarima; the one for renglon 3 gets in
  // although it was addressed to another computer, because its list is here. The refused one is
  // `sinLista`.
  assert.deepEqual([dicho.recibidos, dicho.no.length, dicho.trabajos], [4, 1, [cwd]]);
  assert.match(dicho.no[0].por_que, /^Su lista estaba en otra compu/);
  assert.deepEqual(dicho.por_trabajo[cwd].quienes, ['Julián Ortega', 'Rosa Peña']);
  // The elements are evaluated left to right, so the keys are read before the second receive runs.
  // The parcel without a list stays in the cloud, but it is reported only the first time.
  assert.deepEqual(
    [Object.keys(nube.datos.despacho.conteos!), (await recibir([otroAno])).no],
    [[sinLista], []],
  );
  // Moving the arrival 15 days back stands in for waiting: the next receive no longer leaves the
  // parcel in the queue.
  nube.datos.despacho.conteos![sinLista]!.llego = hace(24 * 15);
  await recibir([otroAno]);
  assert.equal(esperan(), 0);
  const { renglones, agregados } = ver(id).toma;
  assert.deepEqual(
    renglones.map(uno => uno.conteo!.contado),
    ['8', '9.5', '480'],
  );
  assert.equal(agregados[0]!.quien, 'Rosa Peña');
  // The 7 was counted two hours earlier, so it loses to the 8 despite arriving later, yet it is
  // kept in `antes` with its note and photo.
  const [antes] = leer('toma.json').tomas[0].renglones[0].antes;
  assert.deepEqual([antes.contado, antes.nota], ['7', 'Sin señal']);
  assert.ok(existsSync(join(cwd, antes.foto)));
  // Dos contaron lo mismo sin saber del otro: se dice hasta que alguien lo cuenta viendo lo que había.
  const desacuerdo = () =>
    /contaron distinto: (.*)\.$/m.exec(ver(id).diferencias.falta!.join('\n'));
  // Renglon 1 has 7 from the phone and 8 from here. Counting 8 again changes no figure, but it is
  // done with both in view, and that settles it.
  assert.equal(desacuerdo()?.[1], '“Tubería de acero”');
  contar(id, 1, '8');
  assert.equal(desacuerdo(), null);
  // También de una caja, aunque lo último cuadre con su saldo.
  const datos = ['--titulo=Caja', '--saldo=500', '--fecha=2026-12-31', '--quien=Ana'];
  const { toma } = correr(['arqueo', ...datos]).dicho;
  // `toma` here replaces the list's id that `mandar` would otherwise put in. Four pieces of 100
  // make 400 and five make 500, which equals the balance, and the disagreement must still show.
  const enCaja = (piezas: string) => ({ caja: { denominaciones: { 100: piezas } }, toma: toma.id });
  await mandar({ ...enCaja('4'), cuando: hace(2) });
  await mandar({ ...enCaja('5'), cuando: hace(1) }, {}, 'nube.json');
  await recibir();
  const DISTINTO = /dos personas contaron distinto/;
  assert.match(ver(toma.id).diferencias.falta!.join(), DISTINTO);
  // En el celular nadie ve lo del otro: lo resuelve quien la cuenta otra vez y le sale lo mismo, si el otro no insiste.
  for (const [piezas, de, sigue] of [
    ['6', 'nube.json', true],
    ['5', 'nube.json', false],
    ['4', 'nube-socio.json', true],
  ] as const) {
    // The second sender's counts run 5, 6, 5. The 6 settles nothing; the repeated 5 does, until
    // the first sender counts 4 again and reopens it.
    await mandar({ ...enCaja(piezas), cuando: hace(0) }, {}, de);
    await recibir();
    assert.equal(DISTINTO.test(ver(toma.id).diferencias.falta!.join()), sigue, piezas);
  }
  // El reloj del celular iba adelante: lo que se corrige aquí manda.
  contar(id, 2, '10');
  // The phone's count for this renglon is dated 2999, so comparing dates alone would leave 9.5 in
  // place.
  assert.equal(ver(id).toma.renglones[1]!.conteo!.contado, '10');
});

test('lo que llega dos veces cuenta una, aunque lo reciban dos a la vez y los maten', async () => {
  const { id, leer, mandar, recibir, ver } = await compu('Dos');
  for (let n = 0; n < 6; n++)
    await mandar({
      cosa: { descripcion: `Caja ${n}`, contado: '1' },
      cuando: new Date().toISOString(),
    });
  // Four receivers start together and are cut off at staggered moments, so they may stop with a
  // parcel half handled. The two whole runs that follow must finish the work without adding
  // anything twice.
  await Promise.all([700, 900, 1100, 1300].map(muere => recibir([], { muere })));
  await Promise.all([recibir(), recibir()]);
  assert.equal(esperan(), 0);
  const cosas = ver(id).toma.agregados.map(uno => uno.descripcion);
  // Arrival order is not fixed, hence the sort; with single digits, text order and number order
  // agree.
  assert.deepEqual(
    cosas.sort(),
    Array.from({ length: 6 }, (_, n) => `Caja ${n}`),
  );
  assert.equal(Object.keys(leer('toma.json').recibidos).length, 6);
});

test('lo que ya no tiene dónde ir queda aparte, cada quien en su auditoría; y un auxiliar no cuenta desde el celular', async () => {
  const [una, otra] = [await compu('Tres'), await compu('Cuatro')];
  await una.mandar({ renglon: 99, contado: '1' });
  // The parcel is encrypted for a different company than the one its request declares, so it is
  // refused even though renglon 1 exists.
  await una.mandar({ renglon: 1, contado: '1' }, { otro: { empresa: 'f'.repeat(32) } });
  await otra.mandar({ renglon: 1, contado: '4' });
  await otra.mandar({ renglon: 2, contado: '=1+1' });
  assert.match(
    String(await una.mandar({ renglon: 1, contado: '1' }, {}, 'nube-auxiliar.json')),
    /titular, los socios y los encargados/,
  );
  const { por_trabajo, recibidos, no } = await una.recibir([otra.cwd]);
  // Of the four that reached the cloud, one is valid; the refused ones are renglon 99 of a
  // three-row list, the mismatched company and '=1+1', which is not a number. All four leave the
  // queue, because what is refused here is set aside in the audit.
  assert.deepEqual([recibidos, no.length, esperan()], [1, 3, 0]);
  const de = ({ cwd }: { cwd: string }) => por_trabajo[cwd];
  assert.deepEqual([de(una).recibidos, de(una).no.length], [0, 2]);
  assert.deepEqual([de(otra).recibidos, de(otra).no.length], [1, 1]);
  assert.ok(no.every((uno: { aparte?: boolean }) => uno.aparte));
  // Con qué era, para escribirlo donde vaya.
  assert.match(de(otra).no[0].que, /^\p{L}.+: =1\+1$/u);
  const aparte = Object.values<{ dicho: unknown }>(una.leer('toma.json').aparte);
  assert.equal(aparte.length, 2);
  assert.ok(aparte.every(uno => uno.dicho));
  // También de una caja, que ya no se puede volver a contar como estaba.
  const vales = [{ concepto: 'Flete', importe: '350.50' }];
  // The expected text runs from the largest denomination down and leaves out the one with 0
  // pieces, whereas JavaScript walks these integer keys in ascending order.
  const caja = { denominaciones: { 200: '0', 500: '9', 1000: '1234' }, vales, comprobantes: [] };
  await una.mandar({ toma: 't-00000000', caja });
  assert.equal(
    (await una.recibir()).no[0].que,
    'una caja con 1,234 de $1,000, 9 de $500, vale “Flete” de $350.50',
  );
});

test('uno mal hecho no detiene a los que siguen, ni deja sin leerse la lista', async () => {
  const { casa, correr, id, leer, mandar, recibir, ver } = await compu('Seis');
  // The doubled backslashes leave the escapes for Python to decode, which yields half surrogate
  // pairs that cannot be encoded as UTF-8. The count itself is valid, so it must be received all
  // the same.
  const cortado = '{"foto": "\\ud800", "nota": "Mojado \\ud83d"}';
  await mandar({ renglon: 1, contado: '1' }, { mal_hecho: cortado });
  // Python's JSON reader accepts both, as not-a-number and infinity. They travel as text because
  // `JSON.stringify` would turn such numbers into null.
  for (const vez of ['NaN', '1e999'])
    await mandar(
      {},
      { mal_hecho: `{"cosa": {"descripcion": "Caja", "contado": "1", "vez": ${vez}}}` },
    );
  await mandar({ renglon: 2, contado: '3' });
  const { recibidos, no } = await recibir();
  assert.deepEqual([recibidos, no.length, esperan()], [2, 2, 0]);
  assert.equal(Object.keys(leer('toma.json').aparte).length, 2);
  assert.deepEqual(
    ver(id).toma.renglones.map(uno => uno.conteo?.contado),
    ['1', '3', undefined],
  );
  // Making the sheet proves that the saved list can still be read and exported after the malformed
  // parcels.
  assert.equal(correr(['hoja', '--toma', id, '--xlsx', join(casa, 'Hoja.xlsx')]).falla, null);
});

test('con dos años abiertos lo contado llega a su lista, y a la copia de cada año van las suyas', async () => {
  const { cwd, control, id, mandar, recibir, leer } = await compu('Cinco');
  const dos = { empresa: 'Cinco', ejercicios: { 2026: {}, 2027: {} } };
  // The second year is opened after the list exists, and the file is replaced whole, so the
  // company name has to be repeated.
  writeFileSync(control('alta.json'), JSON.stringify(dos));
  await mandar({ renglon: 1, contado: '7' });
  const { por_trabajo, recibidos, no } = await recibir();
  assert.deepEqual([recibidos, por_trabajo[cwd].por_ano, no], [1, { 2026: 1 }, []]);
  assert.equal(leer('toma_celular.json').tomas[0].contados, 1);
  const VAN = `
import json, sys
from pathlib import Path
from distancia.conteos.en_el_celular import del_ejercicio
print(json.dumps([[t["id"] for t in del_ejercicio(Path(sys.argv[1]), ano)["tomas"]] for ano in ("2026", "2027")]))`;
  const { salida } = await pythonAparte(['-c', VAN, cwd], { entorno: AQUI });
  // The list is dated 2026-12-31, so it belongs to the 2026 copy alone and 2027 gets none.
  assert.deepEqual(JSON.parse(salida), [[id], []]);
});

const SU_HUELLA = `
from cimientos.nube import acceso
from cimientos.nube.cifrado import huella
suyo = acceso.leer()
print(huella(suyo.llave, "compu", suyo.compu), end="")`;
const SIN_ACCESO = `
import sys
from cimientos.nube import acceso
from equipo.entre_compus.sin_acceso import anotar
anotar(acceso.leer().llave, sys.argv[1:])`;

test('las demás compus de la auditoría ven qué se cuenta y cuánto va; lo contado, si a ésa le quitaron el acceso', async () => {
  const de = compusDe(CASA);
  const [luis, ana] = [de('equipo', 'nube-auxiliar.json'), de('equipo', 'nube-encargada.json')];
  const inventario = join(luis.trabajo, 'Inventario.xlsx');
  hacerExcel(inventario, { Almacén: ALMACEN });
  const suyos = ['--titulo', 'Norte', '--fecha', '2026-12-31', '--quien', 'Luis', '--valor', '2'];
  await programaAparte('toma.py', ['escoger', '--archivo', inventario, ...suyos], luis.opciones);
  // The slice keeps `--fecha` and `--quien` with their values and drops the title and `--valor`,
  // which belong to the inventory.
  const caja = ['--titulo', 'Caja', '--saldo', '25000', ...suyos.slice(2, 6)];
  const { toma } = (await programaAparte('toma.py', ['arqueo', ...caja], luis.opciones)).dicho;
  const conteo = { denominaciones: { 500: '24' }, vales: [], comprobantes: [], nota: '' };
  const contar = ['arqueo-contar', '--toma', toma.id, '--conteo', JSON.stringify(conteo)];
  await programaAparte('toma.py', [...contar, '--quien', 'Luis'], luis.opciones);
  await luis.vuelta();
  // The copy plays the part of folder syncing: it must come after `luis` has done his round, or
  // there would be nothing new for `ana` to pick up in hers.
  cpSync(luis.equipo, ana.equipo, { recursive: true });
  await ana.vuelta();
  // También con OneDrive cerrado.
  rmSync(ana.equipo, { recursive: true });
  const ver = async () => {
    const { dicho } = await programaAparte('en_equipo.py', ['tomas', '--json'], ana.opciones);
    return dicho.map(({ id: _, ...una }: { id: string }) => una);
  };
  const [norte, suCaja] = [
    { tipo: 'inventario', titulo: 'Norte', total: 2, contados: 0 },
    { tipo: 'arqueo', titulo: 'Caja', contado: true },
  ].map(una => ({ ...una, fecha: '2026-12-31', persona: 'Luis Mora' }));
  assert.deepEqual(await ver(), [norte, suCaja]);
  const { salida: huella } = await pythonAparte(['-c', SU_HUELLA], luis.opciones);
  // The loss of access is noted with `ana.opciones`, so it is her computer that learns it. The
  // hash is printed without a line break because it is passed on as an argument.
  await pythonAparte(['-c', SIN_ACCESO, huella], ana.opciones);
  const cifras = [{ que: 'Caja', libros: '25000.00', contado: '12000' }];
  // The figures appear only now: 24 pieces of 500 make 12000 against a balance of 25000. The
  // inventory has no counts yet, so its `cifras` is empty.
  assert.deepEqual(await ver(), [
    { ...norte, cifras: [], sin_acceso: true },
    { ...suCaja, cifras, sin_acceso: true },
  ]);
});
