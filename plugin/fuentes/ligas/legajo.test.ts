import assert from 'node:assert/strict';
import { createHash } from 'node:crypto';
import {
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { basename, dirname, join, relative } from 'node:path';
import { after, test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { abrirNube } from '../../../suplentes/nube/servidor.ts';
import { programa, programaAparte, python } from '../../de-prueba.ts';

const casa = carpetaPasajera();
const LEGAJO = (ejercicio: string) => `Legajo ${ejercicio} (Varemo)`;

/** Las ligas de un libro: su celda y a dónde lleva. */
function ligasDe(libro: string): Record<string, string> {
  const codigo = `
import json, sys
from openpyxl import load_workbook
libro = load_workbook(sys.argv[1])
print(json.dumps({f"{h.title}!{c.coordinate}": c.hyperlink.target for h in libro for f in h.iter_rows() for c in f if c.hyperlink}))`;
  return JSON.parse(python(['-c', codigo, libro]).salida);
}

/** De un libro del legajo, lo que dice el renglón de `de` y lo que abre: cada archivo con lo que hay en su lugar. */
function loQueAbre(
  libro: string,
  de: string,
): { dice: unknown[]; abre: [string, string | null][] } {
  const codigo = `
import json, sys
from pathlib import Path
from urllib.parse import unquote
from openpyxl import load_workbook
libro = Path(sys.argv[1])
fila = next(f for h in load_workbook(libro) for f in h.iter_rows() if sys.argv[2] in [c.value for c in f])
def alla(liga):
    ruta, (hoja, _, celda) = libro.parent / unquote(liga.target), (liga.location or "").partition("!")
    return [ruta.name, str(load_workbook(ruta)[hoja.strip("'")][celda.split(":")[0]].value) if celda else None]
print(json.dumps({"dice": [str(c.value or "") for c in fila], "abre": [alla(c.hyperlink) for c in fila if c.hyperlink]}))`;
  return JSON.parse(python(['-c', codigo, libro, de]).salida.trim().split('\n').at(-1)!);
}

test('en la auditoría de ejemplo, cada cifra abre su fuente; lo que alguien cambió no se pierde', () => {
  const { dicho: creada } = programa('auditoria_ejemplo.py', ['crear', '--base', casa, '--json']);
  const trabajo: string = creada.trabajo;
  const en = (archivo: string) => join(trabajo, '_control', archivo);
  const leer = (archivo: string) => JSON.parse(readFileSync(en(archivo), 'utf8'));
  const [[ejercicio, { carpetas }]] = Object.entries<{ carpetas: { equipo: string } }>(
    leer('alta.json').ejercicios,
  ) as [[string, { carpetas: { equipo: string } }]];
  const legajo = join(carpetas.equipo, LEGAJO(ejercicio));
  const armar = () => programa('legajo.py', ['armar', '--json'], { cwd: trabajo }).dicho;
  const papel = (nombre: string) =>
    leer('avance.json').ejercicios[ejercicio].papeles.find(
      (uno: { nombre: string }) => uno.nombre === nombre,
    );

  // Quedó la víspera, y su corrida acabó pasada la medianoche.
  const deArqueo = `corridas/${papel('Arqueo de caja').corrida}/estado.json`;
  const { fin, ...estado } = leer(deArqueo);
  const otroDia = new Date(Date.parse(fin) + 864e5).toISOString();
  writeFileSync(en(deArqueo), JSON.stringify({ ...estado, preparado: fin, fin: otroDia }));
  const hecho = armar();
  assert.deepEqual([hecho.estado, hecho.ligas.pide, hecho.juntos], ['al_dia', false, []]);
  const rubro = readdirSync(legajo).find(nombre => nombre.startsWith('500'))!;
  const arqueo = join(legajo, rubro, 'Arqueo de caja.xlsx');
  const ligas = ligasDe(arqueo);
  assert.ok(Object.keys(ligas).length > 4, JSON.stringify(ligas));
  for (const [celda, liga] of Object.entries(ligas))
    assert.ok(existsSync(join(legajo, rubro, decodeURIComponent(liga))), `${celda}: ${liga}`);
  // De una cifra al papel que la comprueba, en su renglón, y de regreso.
  const cruza = (libro: string, con: string) => {
    const guion = `
import sys
from urllib.parse import unquote
from openpyxl import load_workbook
for hoja in load_workbook(sys.argv[1]):
    for fila in hoja.iter_rows():
        for celda in fila:
            if celda.hyperlink and (celda.hyperlink.tooltip or "").startswith(f"Abre {sys.argv[2]}"):
                lugar = celda.hyperlink.location.split("!")
                print(unquote(celda.hyperlink.target), load_workbook(sys.argv[3])[lugar[0].strip("'")][lugar[1]].value)`;
    return (otro: string) => python(['-c', guion, libro, con, otro]).salida.trim();
  };
  const sumaria = join(legajo, 'Por aprobar', rubro, 'Sumaria de efectivo.xlsx');
  assert.equal(
    cruza(sumaria, 'Papel Arqueo de caja')(arqueo),
    `../../${rubro}/Arqueo de caja.xlsx Caja`,
  );
  assert.equal(
    cruza(arqueo, 'Va a Sumaria')(sumaria),
    `../Por aprobar/${rubro}/Sumaria de efectivo.xlsx 1101`,
  );
  // Quien entra sin conocerlo halla cada papel, quién responde por él y dónde concluye; y de ahí, el renglón de la balanza.
  const enElIndice = loQueAbre(join(legajo, 'Índice del legajo.xlsx'), 'Arqueo de caja');
  assert.match(
    enElIndice.dice.join('|'),
    /^500-3\|Arqueo de caja\|Revisado\|Asistente.*\|Laura.*\|Laura.*\|Arqueo, renglón \d+$/,
  );
  // El índice y el papel dicen el mismo día.
  assert.ok(loQueAbre(arqueo, 'Preparó').dice.includes(enElIndice.dice[3]));
  const concluye = ['Arqueo de caja.xlsx', 'Conclusión'];
  assert.deepEqual(enElIndice.abre, [['Arqueo de caja.xlsx', null], concluye]);
  const balanza = loQueAbre(arqueo, 'Caja').abre.find(([archivo]) => archivo.startsWith('Balanza'));
  assert.equal(balanza?.[1], '1101');
  const programaDeTrabajo = join(legajo, `Programa de trabajo ${ejercicio}.xlsx`);
  assert.deepEqual(loQueAbre(programaDeTrabajo, '500-3').abre, [['Arqueo de caja.xlsx', null]]);
  // Si el documento trae la cifra, lo que se abre es un renglón que la trae.
  const aOtroRenglon = `
import sys
from pathlib import Path
from urllib.parse import unquote
from openpyxl import load_workbook
abiertos = {}
def abrir(ruta):
    ruta = ruta.resolve()
    return abiertos.setdefault(ruta, abiertos.get(ruta) or load_workbook(ruta, data_only=True))
def trae(fila, cifra):
    return any(isinstance(c.value, (int, float)) and abs(abs(c.value) - abs(cifra)) < 0.006 for c in fila)
for libro in Path(sys.argv[1]).rglob("*.xlsx"):
    cifras = [] if "Fuentes" in libro.parts else [c for h in abrir(libro) for f in h.iter_rows() for c in f if c.hyperlink]
    for celda in cifras:
        alla = libro.parent / unquote(celda.hyperlink.target or "")
        if isinstance(celda.value, (int, float)) and alla.suffix == ".xlsx":
            hoja, _, lugar = (celda.hyperlink.location or "").partition("!")
            esta = any(trae(f, celda.value) for h in abrir(alla) for f in h.iter_rows())
            if esta and not (lugar and trae(abrir(alla)[hoja.strip("'")][lugar][0], celda.value)):
                print(libro.name, celda.parent.title, celda.coordinate, celda.value, alla.name, hoja, lugar)`;
  assert.equal(python(['-c', aOtroRenglon, legajo]).salida, '');
  // Lo que proponen entre todos, contra la materialidad.
  const ajustes = `
import sys
from openpyxl import load_workbook
filas = [*load_workbook(sys.argv[1], data_only=True)["Ajustes propuestos"].iter_rows(min_row=6, values_only=True)]
propuestos = sum(f[6] for f in filas if f[0] and f[0] != "Total")
falta, de = (next(f[6] for f in filas if f[3] == cual) for cual in ("Falta platicarlo", "Materialidad global"))
pesa, de_mas = next((f[8], f[6]) for f in filas if f[3] == "Sin corregir, de más en la utilidad")
print(propuestos > 0 and propuestos == falta, 0 < de_mas and abs(pesa - de_mas / de) < 1e-9)`;
  const elIndice = join(legajo, 'Índice del legajo.xlsx');
  assert.equal(python(['-c', ajustes, elIndice]).salida.trim(), 'True True');
  // Es el mismo papel: sólo se le agregaron las ligas y quién lo revisó y lo aprobó.
  const { corrida } = papel('Arqueo de caja');
  const entrega = join(trabajo, leer(`corridas/${corrida}/estado.json`).entrega[1]);
  const codigo = `
import sys
from pathlib import Path
from cimientos.formato.comparar import comparar
print({(c["celda"].split("!")[1][1:], c["antes"], c["ahora"].split(",")[0]) for c in comparar(*map(Path, sys.argv[1:]))})`;
  assert.deepEqual(
    python(['-c', codigo, entrega, arqueo]).salida.match(/'[23]', '', 'Laura Campos \(LC\)'/g)
      ?.length,
    2,
  );
  const memorandum = join(
    legajo,
    readdirSync(legajo).find(uno => uno.startsWith('100'))!,
    'Memorándum de planeación.docx',
  );
  const leido =
    'import sys; from pathlib import Path; from cimientos.formato.leer import leer; print(leer(Path(sys.argv[1])))';
  assert.match(
    python(['-c', leido, memorandum]).salida,
    /Preparó \| Revisó \| Aprobó\nAsistente .* \| Jorge Medina \(JM\), .* \| Jorge Medina \(JM\), [\d/]+\n/,
  );
  // Quien revisa una sumaria sabe en qué papel sin aprobar se apoya.
  const suSumaria = ['fuentes', '--corrida', papel('Sumaria de efectivo').corrida, '--json'];
  const { sin_aprobar } = programa('legajo.py', suSumaria, { cwd: trabajo }).dicho;
  assert.deepEqual(sin_aprobar, ['Conciliaciones bancarias']);
  // El papel que un momento no se deja abrir no es que ya no cite nada: ni sus fuentes se quitan, ni a las demás compus se les dice eso.
  const deImpuestos = papel('Sumaria de impuestos');
  const impuestos = join(
    trabajo,
    leer(`corridas/${deImpuestos.corrida}/estado.json`).entrega.find((uno: string) =>
      uno.endsWith('.xlsx'),
    ),
  );
  const [estaba, { atime, mtime }] = [readFileSync(impuestos), statSync(impuestos)];
  const loSuyo = () => {
    const suya = join(legajo, 'Por aprobar', readdirSync(legajo).find(n => n.startsWith('700'))!);
    return [
      readdirSync(join(suya, 'Fuentes')).length,
      readFileSync(join(suya, basename(impuestos).replace(' (AGENTE)', ''))).length,
    ];
  };
  const citaAlla = () => {
    const guion = `
import json, sys
from pathlib import Path
from equipo.publicado.papeles import fuentes_de
sabidas = {}
print(len(fuentes_de(Path(sys.argv[1]), {}, json.loads(sys.argv[2]), sabidas)), len(sabidas))`;
    return python(['-c', guion, trabajo, JSON.stringify(deImpuestos)]).salida.trim();
  };
  const [antesEstaba, cita] = [loSuyo(), citaAlla()];
  // Con ceros sólo a la mitad parece entero.
  const danar = (ruta: string) => writeFileSync(ruta, readFileSync(ruta).fill(0, 800, 3000));
  danar(impuestos);
  assert.deepEqual([armar().sin_leer, loSuyo()], [['Sumaria de impuestos.xlsx'], antesEstaba]);
  // Por el que ya no va a abrir no se espera; el aprobado vuelve a ser lo que se aprobó, y se dice una vez.
  const laDelArqueo = readFileSync(entrega);
  danar(entrega);
  for (const una of [impuestos, entrega]) utimesSync(una, 1, 1);
  const { sin_leer, repuestos } = armar();
  assert.deepEqual([sin_leer, loSuyo()], [[], antesEstaba]);
  assert.deepEqual(readFileSync(entrega), laDelArqueo);
  assert.deepEqual(repuestos, [{ papel: 'Arqueo de caja (500)', aprobo: 'Laura Campos' }]);
  // El que sólo retiene otro programa un momento no está dañado: lo que ahí corrigió una persona se queda.
  const retenido = `
import os, sys
from pathlib import Path
from openpyxl import load_workbook
from fuentes.ligas.armar import armar
entrega, leer, veces = Path(sys.argv[1]), Path.read_bytes, []
libro = load_workbook(entrega)
libro.worksheets[0]["H40"] = "corregido"
libro.save(entrega)
os.utime(entrega, (1, 1))
corregida = leer(entrega)
def read_bytes(ruta):
    if ruta == entrega and not veces:
        veces.append(ruta)
        raise PermissionError(13, "lo tiene Excel")
    return leer(ruta)
Path.read_bytes = read_bytes
armar(Path.cwd(), sys.argv[2])
print(len(veces), leer(entrega) == corregida)`;
  const conOtro = python(['-c', retenido, entrega, ejercicio], { cwd: trabajo }).salida;
  assert.equal(conOtro.trim(), '1 True');
  writeFileSync(entrega, laDelArqueo);
  armar();
  assert.deepEqual([citaAlla(), Number.parseInt(cita, 10) > 3], ['0 0', true]);
  writeFileSync(impuestos, estaba);
  utimesSync(impuestos, atime, mtime);
  // Lo que cita un papel y ya no está en las copias se sigue abriendo, y el papel lo dice.
  const suPrimera = (): { de: string; ruta: string } =>
    programa('legajo.py', ['fuentes', '--corrida', corrida, '--json'], { cwd: trabajo }).dicho
      .fuentes[0];
  const { ruta } = suPrimera();
  const [copiaDe, dentro] = ruta.split('/archivos/') as [string, string];
  const aparte = join(copiaDe, '_control/retirados/2026-12-24T181500.000Z', dentro);
  mkdirSync(dirname(aparte), { recursive: true });
  renameSync(ruta, aparte);
  const { de: viene, ruta: hoy } = suPrimera();
  assert.match(viene, /: se apartó el 24 de diciembre de 2026 y ya no se usa$/);
  assert.equal(hoy, aparte);
  renameSync(aparte, ruta);
  const copia = programa('legajo.py', ['copia', '--corrida', corrida, '--json'], { cwd: trabajo });
  assert.equal(copia.dicho.ruta, arqueo);
  // Lo que alguien subió desde el chat va a su rubro cuando el asistente dice de cuál es.
  // Una Mac separa los acentos de su nombre; el asistente lo escribe de corrido.
  const [ACTA, suActa] = ['NFC', 'NFD'].map(como => 'Acta de sesión.pdf'.normalize(como));
  const acta = join(carpetas.equipo, 'Del chat', suActa!);
  mkdirSync(join(carpetas.equipo, 'Del chat'), { recursive: true });
  writeFileSync(acta, 'acta');
  const deOtroAno = { relativa: 'Del chat/De otro.pdf', rubro: '500', ejercicio: '1999' };
  writeFileSync(join(carpetas.equipo, deOtroAno.relativa), 'de otro');
  // Así guarda una Mac las diagonales de un nombre.
  const deUnaMac = { relativa: 'Del chat/ Corte 31:12.pdf', rubro: '500' };
  writeFileSync(join(carpetas.equipo, deUnaMac.relativa), 'corte');
  writeFileSync(
    en('adjuntos.jsonl'),
    `{"relativa": "Del chat/${suActa}", "rubro": null}\n${JSON.stringify(deOtroAno)}\n${JSON.stringify(deUnaMac)}\n`,
  );
  const clasificar = (archivo: string) =>
    programa('legajo.py', ['clasificar', '--archivo', archivo, '--rubro', '500', '--json'], {
      cwd: trabajo,
    });
  assert.match(clasificar('Otra.pdf').falla!, /Nadie subió “Otra.pdf”/);
  // También por dónde lo abrió.
  for (const suyo of [`/copia/Del chat/${ACTA}`, `Del chat/${ACTA}`])
    assert.equal(clasificar(suyo).falla, null, suyo);
  // Lo que quedó a medias si la compu se apagó se quita; lo reciente puede ser de otra, que sigue.
  const [sobra, reciente] = ['.1.varemo.tmp', '.2.varemo.tmp'];
  for (const una of [sobra, reciente]) writeFileSync(join(legajo, rubro, 'Fuentes', una), 'a med');
  utimesSync(join(legajo, rubro, 'Fuentes', sobra), 0, 0);
  armar();
  assert.deepEqual(
    [suActa!, 'De otro.pdf', 'Corte 31-12.pdf', sobra, reciente].map(uno =>
      existsSync(join(legajo, rubro, 'Fuentes', uno)),
    ),
    [true, false, true, false, true],
  );
  // Lo que no cambió no se vuelve a escribir: OneDrive lo subiría otra vez para todos.
  const antes = readFileSync(en('legajo.json'), 'utf8');
  // Ni cuando se vuelve a copiar la carpeta del equipo, que es donde está el legajo.
  assert.ok(
    !('error' in programa('espejo_carpeta.py', ['equipo', '--json'], { cwd: trabajo }).dicho),
  );
  assert.deepEqual(armar(), hecho);
  assert.equal(readFileSync(en('legajo.json'), 'utf8'), antes);

  // La carpeta de un cliente trae decenas de miles de facturas: no se recorre una vez por cada papel.
  const recorridas = `
import os, sys
from pathlib import Path
from equipo.publicado.papeles import papeles
from expediente import avance
from firma.evidencia.citado import Citado
from fuentes.ligas.armar import armar
trabajo, ejercicio, veces = Path.cwd(), sys.argv[1], []
sys.addaudithook(lambda que, de: que == "os.walk" and str(de[0]).endswith("cliente/archivos") and veces.append(de))
todos = avance.leer(trabajo, ejercicio)["papeles"]
(trabajo / "_control/citado.json").unlink(missing_ok=True)
armar(trabajo, ejercicio), papeles(trabajo, ejercicio, todos, {}, {}), Citado(trabajo, ejercicio).de(todos, completo=True)
print(len(veces))`;
  const veces = python(['-c', recorridas, ejercicio], { cwd: trabajo }).salida;
  assert.ok(Number(veces) < 6, veces);

  // Lo que el asistente escriba en ese registro no borra nada de la gente ni cambia lo que se abre al revisar.
  const deLaGente = join(carpetas.equipo, 'De la gente.txt');
  writeFileSync(deLaGente, 'suyo');
  const indice = JSON.parse(antes);
  const puesto = createHash('sha256').update('suyo').digest('hex');
  const { [`${rubro}/Arqueo de caja.xlsx`]: suEntrada, ...entradas } = indice[ejercicio];
  indice[ejercicio] = {
    ...entradas,
    'Por aprobar/../../De la gente.txt': { tipo: 'papel', de: 'Nada (1)', puesto },
    [`${rubro}/Sumaria de efectivo.xlsx`]: suEntrada,
  };
  writeFileSync(en('legajo.json'), JSON.stringify(indice));
  const abre = programa('legajo.py', ['copia', '--corrida', corrida, '--json'], { cwd: trabajo });
  assert.equal(abre.dicho.ruta, undefined);
  armar();
  assert.equal(readFileSync(deLaGente, 'utf8'), 'suyo');
  writeFileSync(en('legajo.json'), antes);

  // Alguien corrige la copia de uno por aprobar: es un cambio del papel, y se revisa antes de aprobarlo.
  const porAprobar = papel('Altas del ejercicio');
  const suRubro = readdirSync(join(legajo, 'Por aprobar')).find(uno => uno.startsWith('530'))!;
  const suya = join(legajo, 'Por aprobar', suRubro, 'Altas del ejercicio.xlsx');
  const cambiar = `
import sys
from openpyxl import load_workbook
libro = load_workbook(sys.argv[1])
libro.worksheets[0]["A2"] = "Otro título"
libro.save(sys.argv[1])`;
  assert.equal(python(['-c', cambiar, suya]).salida, '');
  const aprobar = ['aprobar', '--rubro=530', '--nombre=Altas del ejercicio', '--quien=Ana'];
  const pedido = programa('avance.py', [...aprobar, `--corrida=${porAprobar.corrida}`, '--json'], {
    cwd: trabajo,
  });
  assert.match(pedido.dicho.error, /alguien le cambió/);
  // Con la primera de dos firmas, lo corregido regresa a su entrega sin ella: esa versión no la ha visto nadie.
  const antiguedad = 'Antigüedad de saldos';
  const de = readdirSync(join(legajo, 'Por aprobar')).find(uno => uno.startsWith('510'))!;
  const firmas = (libro: string) =>
    python([
      '-c',
      'import sys; from openpyxl import load_workbook; h=load_workbook(sys.argv[1]).worksheets[0]; print(h["A2"].value, *(c.offset(0, 1).value for n in (2, 3) for c in h[n] if c.value in ("Revisó", "Aprobó")))',
      libro,
    ]).salida.trim();
  const conFirma = join(legajo, 'Por aprobar', de, `${antiguedad}.xlsx`);
  assert.match(firmas(conFirma), /saldos Laura Campos \(LC\), .* None$/);
  assert.equal(python(['-c', cambiar, conFirma]).salida, '');
  armar();
  const suEntrega = leer(`corridas/${papel(antiguedad).corrida}/estado.json`).entrega[1];
  assert.equal(firmas(join(trabajo, suEntrega)), 'Otro título None None');
  assert.deepEqual(armar().juntos, []);
  assert.ok(!existsSync(join(legajo, de, `${antiguedad}.xlsx`)), 'nadie lo ha aprobado');

  // Uno que puso otra compu, con el mismo nombre, se queda; el nuestro va junto.
  const revisado = ['revisado', `--id=${pedido.dicho.cambio}`, '--razon=Está bien'];
  assert.ok(programa('huellas.py', revisado, { cwd: trabajo }).dicho.ok);
  // Quien lo aprueba sabe que alguien se lo cambió, y por qué el asistente lo dio por bueno.
  const deSuHoja = ['antes_de_aprobar', '--rubro=530', '--papel=Altas del ejercicio'];
  const { revisado: yaSeVio } = programa('huellas.py', deSuHoja, { cwd: trabajo }).dicho;
  assert.match(yaSeVio.join(), /^Alguien le cambió a mano: A2 .*“Está bien”\.$/);
  const aprobado = programa('avance.py', [...aprobar, '--confirmado'], { cwd: trabajo });
  assert.deepEqual(aprobado.dicho, { ok: true });
  // Mientras su carpeta no se pueda crear, la de “Por aprobar” se queda: es la única que tiene el equipo.
  writeFileSync(join(legajo, suRubro), '');
  assert.ok(armar().por_crear.length > 0);
  assert.ok(existsSync(suya));
  rmSync(join(legajo, suRubro));
  mkdirSync(join(legajo, suRubro), { recursive: true });
  writeFileSync(join(legajo, suRubro, 'Altas del ejercicio.xlsx'), 'de otra compu');
  const junto = armar();
  assert.deepEqual(junto.juntos, [
    { papel: 'Altas del ejercicio (530)', archivo: 'Altas del ejercicio (2).xlsx' },
  ]);
  assert.equal(
    readFileSync(join(legajo, suRubro, 'Altas del ejercicio.xlsx'), 'utf8'),
    'de otra compu',
  );
  assert.ok(!existsSync(suya), 'ya no está por aprobar');
  // También se halla en el índice, que sigue siendo uno solo.
  const deOtra = `${suRubro}/Altas del ejercicio.xlsx`;
  assert.deepEqual(loQueAbre(elIndice, deOtra).dice[1], deOtra);
  assert.ok(!existsSync(join(legajo, 'Índice del legajo (2).xlsx')));
  // Que quedó junto se dice una vez, aunque su copia se haga de nuevo.
  const deAltas = leer(`corridas/${papel('Altas del ejercicio').corrida}/estado.json`).entrega;
  for (const una of deAltas) utimesSync(join(trabajo, una), new Date(), new Date());
  assert.deepEqual(armar().juntos, []);

  // Lo aprobado que alguien cambia vuelve a estar por aprobar; la versión aprobada se queda.
  const [aprobada, entregada] = [arqueo, entrega].map(ruta => readFileSync(ruta));
  assert.equal(python(['-c', cambiar, entrega]).salida, '');
  armar();
  assert.deepEqual(readFileSync(arqueo), aprobada);
  const porAprobarse = `Por aprobar/${rubro}/Arqueo de caja.xlsx`;
  assert.ok(existsSync(join(legajo, porAprobarse)));
  // Quien lo aprueba otra vez, también desde otra compu, abre la que cambió.
  const anunciada = `
import sys
from pathlib import Path
from equipo.publicado.papeles import papeles
from papeles.revision import aprobados
trabajo, ejercicio = Path(sys.argv[1]), sys.argv[2]
suyos = papeles(trabajo, ejercicio, aprobados.leer(trabajo, ejercicio)["papeles"], {}, {})["papeles"]
suyo = next(uno for uno in suyos if uno["nombre"] == "Arqueo de caja")
print(suyo["copia"]["lugar"], suyo["legajo"][0], sep="|")`;
  assert.equal(
    python(['-c', anunciada, trabajo, ejercicio]).salida.trim(),
    `${porAprobarse}|${porAprobarse}`,
  );
  // También en ésta, aunque alguien toque la aprobada después.
  assert.equal(python(['-c', cambiar, arqueo]).salida, '');
  armar();
  const suCopia = programa('legajo.py', ['copia', '--corrida', corrida, '--json'], {
    cwd: trabajo,
  });
  assert.equal(suCopia.dicho.ruta, join(legajo, porAprobarse));
  writeFileSync(entrega, entregada!);

  // A la empresa se le corrigió el nombre.
  const nuevo = 'Ejemplo del Bajío, S.A. de C.V.';
  const cambio = programa('alta.py', ['nombre', '--nuevo', nuevo, '--json'], { cwd: trabajo });
  assert.ok(cambio.dicho.cambio);
  armar();
  assert.equal(loQueAbre(elIndice, nuevo).dice[0], nuevo);
});

test('en el OneDrive del despacho, la liga abre la copia en el navegador; si no se puede, se sabe por qué', async () => {
  const onedrive = join(casa, 'OneDrive - Peña');
  const nube = await abrirNube(join(casa, 'nube'), { onedrive });
  after(() => nube.cerrar());
  const trabajo = join(casa, 'De verdad');
  cpSync(join(casa, 'Auditoría de ejemplo'), trabajo, { recursive: true });
  const ruta = join(trabajo, '_control', 'alta.json');
  const alta = JSON.parse(readFileSync(ruta, 'utf8'));
  const ejercicio = Object.keys(alta.ejercicios)[0]!;
  const equipo = join(onedrive, 'Clientes', 'Azul & Cía', 'Equipo');
  const GUID = '0a1b2c3d-0000-1111-2222-333344445555';
  const par = `${GUID}:${GUID}`;
  const poner = (carpeta: string) => {
    const { prueba, ejemplo, ...suya } = alta;
    suya.ejercicios[ejercicio].carpetas.equipo = carpeta;
    writeFileSync(ruta, JSON.stringify(suya));
  };
  const correr = async (...orden: [string, ...string[]]) => {
    const { falla, dicho } = await programaAparte(orden[0], orden.slice(1), {
      cwd: trabajo,
      entorno: {
        VAREMO_MICROSOFT: join(casa, 'microsoft'),
        VAREMO_MICROSOFT_URL: `${nube.direccion}/microsoft`,
      },
    });
    assert.equal(falla, null);
    return dicho;
  };
  const carpeta = () => correr('mapa_ligas.py', 'carpeta', '--json');

  mkdirSync(equipo, { recursive: true });
  poner(join(casa, 'en un disco'));
  assert.deepEqual(await carpeta(), { motivo: 'fuera_de_onedrive' });
  poner(equipo);
  assert.deepEqual(await carpeta(), { motivo: 'sin_aplicacion' });
  await correr('mapa_ligas.py', 'guardar', '--aplicacion', par);
  assert.deepEqual(await carpeta(), { motivo: 'sin_permiso' });
  await correr('mapa_ligas.py', 'conectar', '--aplicacion', par);
  assert.deepEqual(await carpeta(), { motivo: null });

  const { ligas } = await correr('legajo.py', 'armar', '--json');
  assert.deepEqual(ligas, { pide: true, pendientes: 0, forma_nueva: 0 });
  const legajo = join(equipo, LEGAJO(ejercicio));
  const rubro = readdirSync(legajo).find(nombre => nombre.startsWith('500'))!;
  const [liga] = Object.values(ligasDe(join(legajo, rubro, 'Arqueo de caja.xlsx')));
  const fuente = await fetch(liga!);
  const nombre = decodeURIComponent(liga!.split('/').at(-1)!);
  assert.deepEqual(
    Buffer.from(await fuente.arrayBuffer()),
    readFileSync(join(legajo, rubro, 'Fuentes', nombre)),
  );
  // Quien ve la copia de esta auditoría, sin sus carpetas, abre la misma.
  const enSuCopia = `
import json, sys
from pathlib import Path
from cimientos.nube.cual import Cual
from distancia.copias.entregas import para_la_copia, todas
from expediente import avance
trabajo, ejercicio = Path(sys.argv[1]), sys.argv[2]
suyas = todas(trabajo, "00" * 32, Cual("una", ejercicio), avance.leer(trabajo, ejercicio)["papeles"])
dichas = para_la_copia(trabajo, ejercicio, list(suyas))
print(json.dumps([f for una in dichas if una["papel"] == "Arqueo de caja" for f in una["fuentes"]]))`;
  const deLaCopia: { archivo: string; liga?: string }[] = JSON.parse(
    python(['-c', enSuCopia, trabajo, ejercicio]).salida.trim().split('\n').at(-1)!,
  );
  assert.equal(deLaCopia.find(una => una.archivo === nombre)?.liga, liga!.split('#')[0]);

  // OneDrive apenas la va subiendo: no es que falte.
  renameSync(equipo, join(casa, 'todavía no'));
  assert.deepEqual(await carpeta(), { espera: true });
  renameSync(join(onedrive, 'Clientes'), join(casa, 'de otra organización'));
  assert.deepEqual(await carpeta(), { motivo: 'no_en_su_onedrive' });
  nube.falla = 'sin-internet';
  assert.deepEqual(await carpeta(), {});
  nube.falla = 'codigo-vencido';
  assert.deepEqual(await carpeta(), { motivo: 'sin_permiso' });
});

test('cada cifra abre su propio documento, con pocas ligas por renglón, y lo conserva al corregirse en el legajo', () => {
  const codigo = `
import json, sys
from pathlib import Path
from openpyxl import load_workbook
from cimientos.formato.cambiar import cambiar
from cimientos.formato.libro import Encabezado, escribir
from fuentes.ligas.ligas import con_ligas, sin_ligas
papel, copia = (Path(sys.argv[1], uno) for uno in ("papel.xlsx", "copia.xlsx"))
banco, balanza = "BBVA 01.Ene.2026.txt", "Póliza de enero.xlsx"
suya = lambda documento, lugar="total": {"documento": documento, "lugar": lugar}
def renglon(n):
    celdas = [f"Cuenta {n}", 10, {"valor": 10, "fuente": suya(balanza)}, *[7] * 6, {"formula": "=B{fila}-C{fila}"}]
    return {"celdas": celdas, "fuente": suya(banco, f"día {n}")}
titulos = ["Cuenta", "Banco", "Balanza", *"DEFGHI", "Diferencia"]
hojas = [{"nombre": "Bancos", "columnas": titulos, "renglones": [renglon(n) for n in range(100)]}]
pedido = {"objetivo": "O", "procedimiento": ["P"], "conclusion": "C", "hojas": hojas}
escribir(papel, Encabezado("E", "P", "500", "2026", "A", "01/01/2026"), pedido)
urls = {banco: "https://x/a?b&c=Póliza", balanza: "https://x/balanza", "Otra.pdf": "https://x/otra"}
def ligas(renglon):
    hoja = load_workbook(copia)["Bancos"]
    return [(c.hyperlink.target or c.hyperlink.location)[-8:] if c.hyperlink else "" for c in hoja[renglon]][1:5]
def copiar():
    copia.write_bytes(con_ligas(papel, urls))
copiar()
from zipfile import ZipFile
cuantas = ZipFile(copia).read("xl/worksheets/sheet1.xml").count(b"<hyperlink ")
hoja = load_workbook(papel)["Bancos"]
fila = next(c.row for c in hoja["A"] if c.value == "Cuenta 90")
# Lo que nombra un lugar que no se halló, lo dice; de regreso, el papel queda como estaba.
pista = lambda libro: load_workbook(libro)["Bancos"][f"B{fila}"].hyperlink.tooltip
antes, sale = pista(papel), pista(copia)
papel.write_bytes(sin_ligas(copia, urls))
assert (sale, pista(papel)) == (f"Abre {antes} (se abre desde su principio)", antes), (antes, sale, pista(papel))
dicho = [cuantas, ligas(fila)]
# Quien la guarda con otro programa le quita las pistas.
libro = load_workbook(copia)
for celda in (c for hoja in libro for fila in hoja for c in fila if c.hyperlink):
    celda.hyperlink.tooltip = None
libro.save(copia)
papel.write_bytes(sin_ligas(copia, urls))
cambiar(papel, [{"celda": f"Bancos!B{fila}", "valor": 9, "fuente": suya("Otra.pdf")}, {"celda": f"Bancos!C{fila}", "valor": 8}])
copiar()
dicho.append(ligas(fila))
libro = load_workbook(papel)
libro["Fuentes"]["A4"], libro["Fuentes"]["A5"] = balanza, banco
libro.save(papel)
copiar()
print(json.dumps([*dicho, ligas(fila)]))`;
  const { salida } = python(['-c', codigo, carpetaPasajera()]);
  const [cuantas, ...llevan] = JSON.parse(salida.trim().split('\n').at(-1)!);
  // Excel permite 65,530 en una hoja: así caben las de más de diez mil renglones.
  assert.equal(cuantas, 300);
  assert.deepEqual(llevan, [
    ['c=Póliza', '/balanza', 'c=Póliza', 'c=Póliza'],
    ['//x/otra', '/balanza', 'c=Póliza', 'c=Póliza'],
    // Alguien reacomodó la hoja de las fuentes: ninguna cifra abre la de otra.
    ['//x/otra', 'entes!A5', 'entes!A4', 'entes!A4'],
  ]);
});

test('lo que una persona cambió en el legajo o en la entrega no se pisa ni se borra, y una cifra no lleva a una fuente dudosa', () => {
  const { dicho: creada } = programa('auditoria_ejemplo.py', [
    'crear',
    '--base',
    `${casa}/otra`,
    '--json',
  ]);
  const trabajo: string = creada.trabajo;
  const en = (archivo: string) => join(trabajo, '_control', archivo);
  const leer = (archivo: string) => JSON.parse(readFileSync(en(archivo), 'utf8'));
  const alta = leer('alta.json');
  const [ejercicio] = Object.keys(alta.ejercicios) as [string];
  const { carpetas, espejos } = alta.ejercicios[ejercicio];
  const legajo = join(carpetas.equipo, LEGAJO(ejercicio));
  const armar = () => programa('legajo.py', ['armar', '--json'], { cwd: trabajo });
  armar();
  const avance = leer('avance.json');
  const papeles = avance.ejercicios[ejercicio].papeles;
  const suyo = papeles.find((p: { nombre: string }) => p.nombre === 'Altas del ejercicio');
  const rubro = readdirSync(join(legajo, 'Por aprobar')).find(uno => uno.startsWith('530'))!;
  const copia = join(legajo, 'Por aprobar', rubro, 'Altas del ejercicio.xlsx');
  const entrega = join(
    trabajo,
    leer(`corridas/${suyo.corrida}/estado.json`).entrega.find((r: string) => r.endsWith('.xlsx')),
  );
  const cambiar = (ruta: string, dice: string) =>
    python([
      '-c',
      `
import sys
from openpyxl import load_workbook
libro = load_workbook(sys.argv[1])
libro.worksheets[0]["A2"] = sys.argv[2]
libro.save(sys.argv[1])`,
      ruta,
      dice,
    ]);
  const dice = (ruta: string) =>
    python([
      '-c',
      `
import sys
from openpyxl import load_workbook
print(load_workbook(sys.argv[1]).worksheets[0]["A2"].value)`,
      ruta,
    ]).salida.trim();
  // Entregó además una carta, que se aprueba con él: lo que alguien le corrige ahí se dice, porque no llega solo.
  const carta = entrega.replace('Altas del ejercicio', 'Carta');
  cpSync(entrega, carta);
  const corrida = leer(`corridas/${suyo.corrida}/estado.json`);
  corrida.entrega.push(relative(trabajo, carta));
  writeFileSync(en(`corridas/${suyo.corrida}/estado.json`), JSON.stringify(corrida));
  armar();
  cambiar(join(dirname(copia), 'Carta.xlsx'), 'de la carta');
  cambiar(copia, 'de la copia');
  cambiar(entrega, 'de la entrega');
  const { otras } = armar().dicho;
  assert.deepEqual(otras[0], { papel: 'Carta', archivo: 'Carta.xlsx' });
  assert.equal(dice(entrega), 'de la entrega');
  const dentro = (carpeta: string) => readdirSync(carpeta, { recursive: true }) as string[];
  const todas = () =>
    dentro(legajo)
      .filter(ruta => ruta.includes('Altas del ejercicio') && ruta.endsWith('.xlsx'))
      .map(ruta => dice(join(legajo, ruta)));
  assert.ok(todas().includes('de la copia'), todas().join());
  // Se vuelve a hacer: ya no está por aprobar, y lo que alguien escribió ahí sigue.
  suyo.estado = 'elaborando';
  writeFileSync(en('avance.json'), JSON.stringify(avance));
  armar();
  assert.ok(todas().includes('de la copia'), `ya no: ${todas().join()}`);

  // Regresó de su respaldo, y sus copias todavía no llegan o el cliente ya borró esos documentos: las del legajo son las únicas.
  const r500 = readdirSync(legajo).find(nombre => nombre.startsWith('500'))!;
  const arqueo = join(legajo, r500, 'Arqueo de caja.xlsx');
  const comoEsta = () => [dentro(legajo).sort(), ligasDe(arqueo)];
  const [estaba, copias] = [comoEsta(), dirname(espejos.cliente)];
  renameSync(copias, `${copias} perdidas`);
  armar();
  assert.deepEqual(comoEsta(), estaba);
  // Del legajo del año pasado se vuelve a copiar también lo que se pidió aparte y cita un papel.
  programa('espejo_carpeta.py', ['legajo', '--office-todo', '--json'], { cwd: trabajo });
  assert.match(dentro(espejos.legajo).join(), /Informe del auditor \d+\.pdf/);
  rmSync(copias, { recursive: true });
  renameSync(`${copias} perdidas`, copias);
  // El que llega después, a otra carpeta, con el nombre del que leyó el papel.
  const nombre = basename(decodeURIComponent(Object.values(ligasDe(arqueo))[0]!));
  const archivos = Object.values(espejos as Record<string, string>)
    .map(espejo => join(espejo, 'archivos'))
    .find(uno => existsSync(uno) && dentro(uno).some(ruta => basename(ruta) === nombre))!;
  const otra = join(archivos, 'Otra');
  mkdirSync(otra);
  writeFileSync(join(otra, nombre), 'otra cosa');
  armar();
  assert.deepEqual(ligasDe(arqueo), estaba[1]);
  rmSync(otra, { recursive: true });
  // Y el que el cliente reemplazó mientras tanto va junto al que leyó el papel, que aquí ya no está.
  const leida = join(legajo, r500, decodeURIComponent(Object.values(ligasDe(arqueo))[0]!));
  const { origen } = leer('legajo.json')[ejercicio][relative(legajo, leida)];
  const decia = readFileSync(leida);
  writeFileSync(join(trabajo, origen), 'la de hoy');
  armar();
  assert.ok(decia.equals(readFileSync(leida)));
  assert.deepEqual(ligasDe(arqueo), estaba[1]);
  assert.equal(readFileSync(leida.replace(/\.\w+$/, ' (2)$&'), 'utf8'), 'la de hoy');

  // De los dos que cambiaron después no se sabe cuál era.
  mkdirSync(otra);
  writeFileSync(join(otra, nombre), 'otra cosa');
  armar();
  const llevan = Object.values(ligasDe(arqueo)).map(l => decodeURIComponent(l as string));
  assert.ok(!llevan.some(l => basename(l).startsWith(nombre.split('.')[0]!)), llevan.join());

  // Al área se le cambia el nombre: su carpeta sigue siendo la que tenía, sin otra copia de lo aprobado.
  const rubros = [{ clave: '500', nombre: 'Caja y bancos' }];
  programa('avance.py', ['alcance', '--desde=-'], { cwd: trabajo, entrada: { rubros } });
  armar();
  assert.deepEqual(
    readdirSync(legajo).filter(uno => uno.startsWith('500')),
    [r500],
  );
});

test('si a quien comparte la carpeta le cambian el correo, las ligas de los papeles llevan a donde ahora está', () => {
  const trabajo = join(casa, 'Con otro correo');
  cpSync(join(casa, 'Auditoría de ejemplo'), trabajo, { recursive: true });
  const equipo = join(casa, 'OneDrive de Luis', 'Equipo');
  mkdirSync(equipo, { recursive: true });
  const codigo = `
import json, re, sys
from pathlib import Path
from cimientos.nube import onedrive
from fuentes.ligas import indice
from fuentes.ligas.armar import armar
from fuentes.ligas.recoger import recoger
from fuentes.ligas.su_copia import con_ligas
from openpyxl import load_workbook
from papeles.hechura import entregas
trabajo, equipo = map(Path, sys.argv[1:])
ruta = trabajo / "_control" / "alta.json"
alta = json.loads(ruta.read_text("utf-8"))
alta.pop("prueba", None)
[(ejercicio, suyo)] = alta["ejercicios"].items()
suyo["carpetas"]["equipo"] = str(equipo)
ruta.write_text(json.dumps(alta), "utf-8")
def con(correo):
    class Nube:
        def ligas(self, carpeta, dentro):
            return {uno.name: f"https://x-my.sharepoint.com/personal/{correo}/{dentro}/{uno.name}" for uno in (equipo / dentro).iterdir()}
    def abrir(*_):
        if not correo:
            raise onedrive.SinRed("Microsoft no contestó.")
        return Nube(), "d"
    onedrive.abrir_carpeta = abrir
    con.abiertos = armar(trabajo, ejercicio)["abiertos"]
    ligas = re.findall(r"/personal/(\\w+)/", json.dumps(indice.leer(trabajo, ejercicio)))
    return {correo: ligas.count(correo) for correo in ligas}
antes, sin_red = con("luis_mora"), con("")
# Ana corrige uno, y todavía lo tiene abierto.
suyos = indice.leer(trabajo, ejercicio).items()
relativa, suyo = next((r, una) for r, una in suyos if una["tipo"] == "papel" and r.startswith("Por aprobar/") and r.endswith(".xlsx"))
copia = indice.casa(trabajo, ejercicio) / relativa
libro = load_workbook(copia)
libro.worksheets[0]["B400"] = "Lo corrigió Ana"
libro.save(copia)
abierto = copia.with_name(f"~\${copia.name}")
abierto.touch()
con("luis_vega")
abierto.unlink()
# Ya se lo llevó su papel, y ella lo vuelve a abrir antes de que aquí quede otra vez.
recoger(trabajo, suyo["corrida"])
abierto.touch()
libro.worksheets[0]["B400"] = "Lo corrigió Ana otra vez"
libro.save(copia)
con("luis_vega")
sigue = copia.name in con.abiertos and con_ligas(trabajo, suyo["corrida"]).get("ruta") == str(copia.resolve())
abierto.unlink()
hoy = con("luis_vega")
corregido = load_workbook(entregas.papel_de(trabajo, suyo["corrida"])).worksheets[0]["B400"].value
print(json.dumps([antes, sin_red, hoy, sigue, corregido]))`;
  const [antes, sinRed, hoy, sigue, corregido] = JSON.parse(
    python(['-c', codigo, trabajo, equipo]).salida.trim().split('\n').at(-1)!,
  );
  assert.ok(antes.luis_mora > 100);
  assert.deepEqual([sinRed, hoy], [antes, { luis_vega: antes.luis_mora }]);
  // Mientras lo tenga abierto, el legajo se vuelve a mirar, y “Abrir” lleva a esa misma copia.
  assert.deepEqual([sigue, corregido], [true, 'Lo corrigió Ana otra vez']);
});

test('un nombre con acentos escrito en una Mac halla su archivo en OneDrive', () => {
  const codigo = `
import unicodedata
from pathlib import Path
from cimientos.nube import onedrive
from fuentes.ligas.ligas import Direcciones
class Nube:
    def ligas(self, carpeta, dentro):
        return {"Póliza.pdf": "https://x"} if dentro == "Legajo/510 CRÉDITO" else {}
onedrive.abrir_carpeta = lambda alta, equipo: (Nube(), "d")
en_la_mac = unicodedata.normalize("NFD", "510 CRÉDITO/Póliza.pdf")
print(Direcciones({}, Path("/x/Legajo")).web(en_la_mac))`;
  assert.equal(python(['-c', codigo]).salida.trim(), 'https://x');
});

test('una cifra abre su renglón en el documento, y el principio si no se sabe cuál es', () => {
  const codigo = `
import json, sys
from pathlib import Path
from openpyxl import Workbook
from fuentes.ligas.lugares import Lugares
ruta, libro = Path(sys.argv[1], "Balanza.xlsx"), Workbook()
libro.active.title = "Por mes"
for fila in (["Mes", "Ventas"], ["enero", 500], ["febrero", -70.5], ["Total", 570.5]):
    libro.active.append(fila)
for hoja, monto in (("02", 41), ("07", 42), ("Mar", 43), ("BBVA", 44), ("BBVA USD", 45)):
    libro.create_sheet(hoja).append(["Saldo", monto])
cuentas = libro.create_sheet("D'Ana")
for fila in (["Cuenta", "enero"], [1102, 9], ["1102-01", 9], ["1103", 8], ["1103", 7], ["1104", 3], ["Otra", 3], ["1104", 4], ["Sistema", "$1,250.50"]):
    cuentas.append(fila)
libro.save(ruta)
lugares = Lugares()
print(json.dumps([lugares.de(ruta.with_suffix(s), lugar, cifra) for s, lugar, cifra in json.load(sys.stdin)]))`;
  const casos: [string, string, number | null, string][] = [
    ['.xlsx', 'cuenta 1102', 9, "'D''Ana'!A2:B2"],
    // Varios seguidos son uno solo; sueltos, el que trae la cifra.
    ['.xlsx', 'cuenta 1103', null, "'D''Ana'!A4:B5"],
    ['.xlsx', 'cuenta 1104', 4, "'D''Ana'!A8:B8"],
    ['.xlsx', 'cuenta 1104', null, ''],
    ['.xlsx', 'enero', 500, "'Por mes'!A2:B2"],
    ['.xlsx', 'ventas del mes', 70.5, "'Por mes'!A3:B3"],
    // El nombre de la hoja no es el título “Mes”; y si enero es una columna, el renglón lo dice la cifra.
    ['.xlsx', 'Por mes, enero', 500, "'Por mes'!A2:B2"],
    ['.xlsx', "D'Ana, enero", 7, "'D''Ana'!A5:B5"],
    ['.xlsx', 'hoja Por mes, renglón 4', null, "'Por mes'!A4:B4"],
    // Un sistema la exportó como texto.
    ['.xlsx', 'auxiliar', 1250.5, "'D''Ana'!A9:B9"],
    ['.xlsx', 'Por mes!B4', null, "'Por mes'!B4"],
    ['.xlsx', "D'Ana", null, "'D''Ana'!A1"],
    ['.xlsx', 'cuenta 9999', 1, ''],
    // Una hoja se nombra entera: ni la “02” en 1102, ni “Mar” en Marina.
    ['.xlsx', 'cuenta 1102, julio', 42, "'07'!A1:B1"],
    ['.xlsx', 'Marina del Sur', null, ''],
    ['.xlsx', 'BBVA USD', null, "'BBVA USD'!A1"],
    ['.xlsx', 'Mar, saldo', 44, "'BBVA'!A1:B1"],
    ['.xlsx', 'hoja BBVA, celda B1', null, "'BBVA'!B1"],
    ['.pdf', 'pág. 3', 1, 'page=3'],
    ['.pdf', 'página 12, saldo final', 1, 'page=12'],
    ['.pdf', 'saldo final', 1, ''],
  ];
  const entrada = casos.map(([s, lugar, cifra]) => [s, lugar, cifra]);
  const { salida } = python(['-c', codigo, carpetaPasajera()], { entrada });
  assert.deepEqual(
    JSON.parse(salida.trim().split('\n').at(-1)!),
    casos.map(([, , , va]) => va),
  );
});
