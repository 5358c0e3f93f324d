// Nada de un cliente sale en un comentario, se escriba como se escriba; y lo que no es de nadie sí sale.
import assert from 'node:assert/strict';
import { copyFileSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { abrirPagina } from '../../../escritorio/pagina_de_prueba.ts';
import { abrirNube } from '../../../suplentes/nube/servidor.ts';
import { programa, programaAparte, python } from '../../de-prueba.ts';

/**
 * Fixtures and results of all the tests live under this one folder, filled while the module loads
 * and before a test runs. Most tests hand a JSON request to a Python program, together with the
 * flags in TRABAJOS and the copies in VISTAS, and compare the JSON answer with an expected list or
 * object. The fixtures are shared, so a name added to one of them changes what other tests find.
 */
const casa = carpetaPasajera();

/** Una auditoría con su ficha y su gente; contesta con qué argumento se nombra. */
function auditoria(empresa: string, ficha: string, despacho: object = {}): string[] {
  // The company name doubles as the folder name, so two jobs with the same name would overwrite
  // each other's records.
  const trabajo = join(casa, empresa);
  mkdirSync(join(trabajo, '_control'), { recursive: true });
  // The people written here and below are the same in each job, so finding one of them doesn't
  // tell which job supplied the name.
  const firmaron = [{ nombre: 'Óscar Villaseñor' }];
  const ejercicios = { 2026: { socio_firma: { nombre: 'Jorge Medina' }, firmaron } };
  const alta = { empresa, despacho, ejercicios };
  writeFileSync(join(trabajo, '_control', 'alta.json'), JSON.stringify(alta));
  // The company sits inside a sentence, with its legal suffix before "debe". A later row expects
  // just the name itself, typed there without accents or capitals, and neither the suffix nor the
  // verb.
  const hechos = {
    papeles: [
      { nota: 'Paletería La Fantasía, S.A. de C.V. debe', aprobacion: { quien: 'Diego Ramos' } },
    ],
  };
  writeFileSync(join(trabajo, '_control', 'avance.json'), JSON.stringify(hechos));
  // A person whose confirmation is still null must be recognised like the others; a row further
  // down depends on it.
  const gente = { personas: [{ id: 'p3', nombre: 'Luis Moranchel', confirmo: null }] };
  writeFileSync(join(trabajo, '_control', 'independencia_anual.json'), JSON.stringify(gente));
  // An empty ficha still writes the file, so those jobs can only be recognised through their JSON
  // records and their name.
  writeFileSync(join(trabajo, `EMPRESA_${empresa}.md`), ficha);
  // Flag and path come back as two elements so that the caller can spread them into an argument
  // list.
  return ['--trabajo', trabajo];
}
/**
 * A flat list of flag and value pairs, passed whole to the program. Index 1 has to remain the
 * folder of the first job, because the first test reads TRABAJOS[1]. The first ficha mixes real
 * names with values that name nobody, such as "Pendiente" or "Venta de Equipo"; the test of
 * harmless text repeats those words and expects no hit.
 */
const TRABAJOS = [
  ...auditoria(
    'Comercializadora Ejemplo, S.A. de C.V.',
    '| Razón social | Comercializadora Ejemplo, S.A. de C.V. ("CoEjem") |\n| RFC | CEJ140318AB1 |\n| Domicilio fiscal | Av. de los Ejemplos 100, León |\n| Administradora única | Lic. Elena Muestra Ruiz, desde 2019 |\n| Nombre comercial | No tiene |\n| Domicilio de la bodega | Pendiente |\n| Contador externo: | Por Confirmar; manda los Estados de Cuenta |\n| Partes relacionadas | Naves Tezozómoc, S.A. de C.V. |\n| Objeto social | Venta de Equipo |\n\n- **Contadora**: Rosa Urquidi manda la balanza.\n',
    { encargado: ['Laura Campos Ríos'] },
  ),
  ...auditoria('Distribuidora Peñón de Abarrotes del Bajío', ''),
  ...auditoria('Caja', ''),
  ...auditoria('Fundación Zempoala en Control Interno, A.C.', ''),
  // De éstas sólo se sabe cómo se llaman.
  ...['--cliente', 'Fuentes Hermanos, S.A. de C.V.', '--cliente', 'JLM Imagen, S.C.'],
  ...['--cliente', 'Muebles Zaragüeta 2026, S.A. de C.V.'],
  ...['--cliente', 'Tortillas y Botanas Cuitláhuac e Hijos, S. de R.L.'],
  ...['--despacho', 'Medina y Asociados, S.C.'],
];
// Y ésta la lleva otra compu: aquí hay una copia.
const VISTAS = join(casa, 'vistas');
// This job is in no argument of TRABAJOS: the program learns of it through VAREMO_VISTAS alone.
// Without that variable its company and its person would go unrecognised.
mkdirSync(join(VISTAS, '4f-2026-9a', '_control'), { recursive: true });
writeFileSync(join(VISTAS, '4f-2026-9a', 'VISTA.json'), '{}');
// Here encargado is a plain string, while the first job gives a list; names must come out of both
// shapes.
writeFileSync(
  join(VISTAS, '4f-2026-9a', '_control', 'alta.json'),
  '{"empresa": "Bugambilias del Sureste", "despacho": {"encargado": "Irma Solís"}}',
);

/**
 * The defaults come first and pedido is spread last, so a test overrides just the fields it cares
 * about. A rejected text or an unreadable image is an answer inside dicho, not a failure of the
 * program, which is why falla must be null in those cases too.
 */
const revisar = (pedido: object) => {
  const { dicho, falla } = programa(
    'comentarios.py',
    ['revisar', '--desde', '-', '--json', ...TRABAJOS],
    {
      entrada: { tipo: 'error', captura: null, contexto: {}, ...pedido },
      entorno: { VAREMO_VISTAS: VISTAS },
    },
  );
  assert.equal(falla, null);
  return dicho;
};

test('si un registro no se deja leer, no sale ningún nombre de los que decía antes; sin saberlos, no sale nada', () => {
  // The script swaps the module's reader for one that refuses avance.json only when its direct
  // parent is _control. A copy one level deeper, in _control/anteriores, is still read normally.
  // Names are printed joined by "|", and a Falla is printed as its message, so both outcomes
  // arrive as output.
  const guion = `
import sys
from pathlib import Path
from expediente import Falla
from soporte.revisor import nombres
leer = nombres.leer
def retiene(ruta):
    if ruta.name == "avance.json" and ruta.parent.name == "_control":
        raise PermissionError(13, "la revisa el antivirus")
    return leer(ruta)
nombres.leer = retiene
try:
    print(*(" ".join(uno.palabras) for uno in nombres.de_las_auditorias([Path(sys.argv[1])])), sep="|")
except Falla as falla:
    print(falla)`;
  // Each call starts a new Python process, so the second one sees the folder as it is by then and
  // remembers nothing of the first.
  const hallar = () =>
    python(['-c', guion, TRABAJOS[1]!], { entorno: { VAREMO_VISTAS: VISTAS } }).salida;
  // No earlier copy exists yet, so the approver's name can't be recovered, and the whole query
  // fails instead of returning a shorter list.
  assert.match(hallar(), /^Ahora no se puede saber qué nombres/);
  const control = join(TRABAJOS[1]!, '_control');
  // The copy stays for the tests that follow. It holds the same data as the original, so it adds
  // no name to what they find.
  mkdirSync(join(control, 'anteriores'));
  copyFileSync(join(control, 'avance.json'), join(control, 'anteriores/avance.json'));
  // The approver appears only in avance.json, so seeing the name proves that the copy was read.
  // The bars on both sides require the complete name as one entry among others, already in lower
  // case.
  assert.match(hallar(), /\|diego ramos\|/);
});

test('de un texto se hallan los nombres, como vengan, y los datos de alguien', () => {
  // Each row is a text followed by the fragments expected from it, in order of appearance and as
  // they were typed, with line breaks turned into one space: "Comercia-\nlizadora" comes back as
  // "Comercia- lizadora". Identifiers are cut out of longer runs: from NIS030226JK4202612BN.zip
  // only the first twelve characters, NIS030226JK4, are expected.
  const hay: [texto: string, ...que: string[]][] = [
    ['COMERCIALIZADORA EJEMPLO SA DE CV no abre', 'COMERCIALIZADORA EJEMPLO'],
    ['el de comercializadora\n  ejemplo no abre', 'comercializadora ejemplo'],
    ['no abre ComercializadoraEjemplo_2026.xlsx', 'ComercializadoraEjemplo'],
    ['se cortó en Comercia-\nlizadora Ejemplo', 'Comercia- lizadora Ejemplo'],
    ['a coejem no le salen', 'coejem'],
    ['no abre /media/ana/lomeli/saldos.xlsx desde ayer', '/media/ana/lomeli/saldos.xlsx'],
    ['en distribuidora penon no sale', 'distribuidora penon'],
    ['los del peñón no entran', 'peñón'],
    ['se cortó en abarrotes del bajío', 'abarrotes del bajío'],
    ['El de Caja no abre, el cliente', 'Caja'],
    // Una palabra de todos los días es un nombre si lleva mayúscula a media frase.
    ['El papel de Fuentes trae mal el saldo, y el de IMAGEN', 'Fuentes', 'IMAGEN'],
    ['a jlm no le salen, ni lo del Lic. Imagen', 'jlm', 'Imagen'],
    ['los de la Fundación no entran, ni los de zempoala', 'Fundación', 'zempoala'],
    [
      'lo vio laura campos con Diego Ramos y Jorge Medina',
      'laura campos',
      'Diego Ramos',
      'Jorge Medina',
    ],
    ['antes la firmaba oscar villasenor', 'oscar villasenor'],
    // Todavía no aprueba nada.
    ['a Luis Moranchel no le abre', 'Luis Moranchel'],
    ['los de muebles zaragueta no entran', 'muebles zaragueta'],
    ['a tortillas cuitlahuac tampoco le sale', 'tortillas', 'cuitlahuac'],
    ['Irma Solís no ve el de bugambilias', 'Irma Solís', 'bugambilias'],
    ['en Medina y Asociados no entra', 'Medina y Asociados'],
    ['el CEJ-140318-AB1 y el GOMJ800101AB3', 'CEJ-140318-AB1', 'GOMJ800101AB3'],
    ['no abre NIS030226JK4202612BN.zip ni a_PEM990101AB2.xml', 'NIS030226JK4', 'PEM990101AB2'],
    ['está en Av. de los Ejemplos 100', 'Av. de los Ejemplos 100'],
    ['debe $1,234.50 o 845,120.55 o 1234567.89', '$1,234.50', '845,120.55', '1234567.89'],
    ['son 3 millones de pesos', '3 millones de pesos'],
    ['son 4250000 o 35000.5 o 4 250 000.00', '4250000', '35000.5', '4 250 000.00'],
    ['son treinta mil pesos, no 4.25 millones', 'treinta mil pesos', '4.25 millones'],
    ['la que termina en 4521, o ****4522', 'termina en 4521', '****4522'],
    ['nació el 3 de mayo de 2004, no el 12/03/1985', 'nació el 3 de mayo de 2004', '12/03/1985'],
    ['no abre D:\\Clientes\\Juan Pérez\\x.xlsx', 'D:\\Clientes\\Juan Pérez\\x.xlsx'],
    ['a laura.campos@despacho.com.mx', 'laura.campos@despacho.com.mx'],
    ['a la CLABE 002225700123456780', '002225700123456780'],
    ['de MUER850101HDFRRN09', 'MUER850101HDFRRN09'],
    ['a la paleteria la fantasia le falta', 'paleteria la fantasia'],
    ['lo pidió Campos Ríos', 'Campos Ríos'],
    [
      'a Elena Muestra y a rosa urquidi no les abre lo de naves tezozomoc',
      'Elena Muestra',
      'rosa urquidi',
      'naves tezozomoc',
    ],
    [
      'no cuadra por 35000 ni 35 mil: suma 845123 o 1 250 000',
      '35000',
      '35 mil',
      '845123',
      '1 250 000',
    ],
    [
      'debe treinta y cinco mil y 20350000 en la cuenta 2012345678, no dos millones',
      'treinta y cinco mil',
      '20350000',
      '2012345678',
      'dos millones',
    ],
    [
      'faltan 35k, 1.2M y 40 mdp en la 2012 3456 7890 o la 4521-3456-7891-22',
      '35k',
      '1.2M',
      '40 mdp',
      '2012 3456 7890',
      '4521-3456-7891-22',
    ],
    ['Ruiz & Hijos, S.A.P.I. de C.V. no sale', 'Ruiz & Hijos, S.A.P.I. de C.V.'],
  ];
  // All the rows travel in one request, separated by blank lines so that a name can't run from one
  // row into the next.
  const todo = revisar({ texto: hay.map(([texto]) => texto).join('\n\n') });
  // The flattened comparison also fixes the order, so one missing or extra hit in a row shifts
  // everything after it.
  assert.deepEqual(
    todo.quitar.map(({ que }: { que: string }) => que),
    hay.flatMap(([, ...que]) => que),
  );
  assert.deepEqual(todo.quitar[0], {
    que: 'COMERCIALIZADORA EJEMPLO',
    donde: 'texto',
    porque: 'es el nombre de un cliente',
  });
});

test('lo que no es de nadie sale tal cual', () => {
  // These lines are the counterpart of the rows above. "Fuentes" passes at the start of a sentence
  // and is caught in the middle of one; "IMAGEN" passes when the whole line is in capitals.
  // 20261014 reads as a date and passes, while 20350000, whose month would be 00, is caught as a
  // figure. "termina en 2027" passes, "termina en 4521" does not. Loosening or tightening a
  // pattern tends to break one of the two lists.
  const texto = [
    'Es una fundación, y su papel de control interno no sale, ni el de la venta de equipo.',
    'Está pendiente el papel que no tiene conclusión.',
    'Fuentes no abre: el papel de fuentes dice “Imagen no encontrada”. Imagen nueva, tampoco.',
    'NO ABRE LA IMAGEN, NI LAS FUENTES',
    'El estado de cuenta está por confirmar, y los estados de cuenta no abren.',
    'El papel 500 no abre en la versión 0.1.0, y los papeles 500 510 520 530 600 700 tampoco.',
    'La caja chica de la distribuidora: no sale el arqueo. No aparece S.A. de C.V. en el alta, ni XAXX010101000.',
    'Bajó 1,234 archivos (12,345 kB) el 15/10/2026 a las 10:45:22, y 2021 2022 2023 2024 no.',
    'Windows 10.0.19045.3803, error 0x80070005, folio D-20261014-100958-7f3a9c.',
    'Tardó 12000 ms con 35 mil renglones, código 16389 en el puerto 50123.',
    'El respaldo 20261014 cierra el año dos mil veintiséis, con doce mil archivos y mil gracias.',
    'En una pantalla 4K, con 200k tokens y 35k renglones, tarda 5 min y no sale 2024-2025-2026.',
    'Sale 01/01/1970 en la fecha, y la visita termina en 2027. Windows 11, 26100.4061; 1.2 millones de renglones.',
  ].join('\n');
  const contexto = { version: '0.1.0', sistema: 'Windows 11 (x64) · Edge 131.0.2903.86 · 16 GB' };
  // The comparison is strict and covers the whole answer, so even an empty quitar would fail it.
  // The outer space and line break are trimmed, everything else returns unchanged, and a null
  // captura comes back as false.
  assert.deepEqual(revisar({ texto: ` ${texto}\n`, contexto }), {
    ok: true,
    tipo: 'error',
    texto,
    contexto,
    captura: false,
    quitados: 0,
  });
});

test('en el registro del despacho se habla de su gente, y nunca de un cliente', () => {
  // The second person's surnames are also words from client names. With this list the person's
  // name passes, but the same surname alone, in the third row, is still caught as the client.
  const gente = ['Ana Solís', 'María Peñón Ejemplo', 'Luis Moranchel'];
  // Rows carry the field, the text and then the expected hits. The field is sent because the same
  // kind of data can end differently: $35,000 is caught in hallazgos, while $185,000 passes in
  // fuente.
  const hay: [campo: string, texto: string, ...que: string[]][] = [
    [
      'texto',
      'Ana Solís y Jorge Medina, de Medina y Asociados, S.C., no lo vieron; Luis Moranchel sí.',
    ],
    ['texto', 'María Peñón ya rotó, y lo sabe Laura Campos.'],
    ['texto', 'Mi hermana es la contadora del Peñón', 'Peñón'],
    ['hallazgos', 'A Elena Muestra se le prestó $35,000', 'Elena Muestra', '$35,000'],
    [
      'conclusion',
      'Falta el de PEM990101AB2 en Aceros Tepeyac, S.A.',
      'PEM990101AB2',
      'Aceros Tepeyac, S.A.',
    ],
    ['a_quien', 'El Colegio de Contadores de León, A.C.'],
    ['a_quien', 'El contador de Bugambilias', 'Bugambilias'],
    ['fuente', 'La carta de encargo de Zempoala, por $185,000', 'Zempoala'],
  ];
  // Only the first two elements of each row are sent, so the program never receives the expected
  // answers.
  const { dicho, falla } = programa(
    'comentarios.py',
    ['en_claro', '--desde', '-', '--json', ...TRABAJOS],
    {
      entrada: { gente, escrito: hay.map(uno => uno.slice(0, 2)) },
      entorno: { VAREMO_VISTAS: VISTAS },
    },
  );
  assert.equal(falla, null);
  assert.deepEqual(
    dicho.quitar.map(({ que }: { que: string }) => que),
    hay.flatMap(([, , ...que]) => que),
  );
});

test('lo que sale sin que nadie lo lea antes no lleva el nombre de nadie, aunque no se conozca', () => {
  // Capitalised terms of accounting and law, acronyms, cell ranges and the generic XAXX010101000.
  // With sola on, capitalised words that match no known client are caught too, so this text shows
  // which ones must still pass.
  const regla = [
    'Usa la Cédula Sumaria. El IVA se compara con la NIA 505 antes de concluir. Si usa PEPS, clasifica Otros Ingresos en el Estado de Resultados y el Balance General.',
    'Suma B4:B20 como pide el artículo 27, fracción XVIII, de la Ley del Impuesto sobre la Renta, y no el CFF.',
    'Cruza en Excel el REP de cada factura PPD, también las de XAXX010101000, con el Estado de Flujos de Efectivo y el FIX del Banco de México.',
    'Compara el Impuesto al Valor Agregado con la DIOT. Concilia la Balanza de Comprobación con el Libro Mayor, y aparte Sueldos y Salarios.',
  ].join(' ');
  assert.deepEqual(revisar({ texto: regla, sola: true }).quitar, undefined);
  // Tras lo que le pone la aplicación también empieza una frase.
  const guion = `
import json, sys
from soporte.revisor.comentario import revisar
rotulo = "[Regla general que propone una revisión de Varemo]"
sale = lambda una: revisar({"texto": f"{rotulo} {una}", "sola": True, "rotulo": rotulo}, [])["ok"]
print(json.dumps([una for una in json.loads(sys.argv[1]) if sale(una)]))`;
  // Ordinary sentence openers. The script puts the label before each one and passes an empty list
  // of known names, so the verdict rests on the wording alone.
  const empiezan =
    'Compara Verifica Revisa Cuando Siempre Cada Antes Confirma Suma Pide Calcula Cruza Si Toda Anota Nunca Para Todo';
  const honestas = empiezan.split(' ').map(una => `${una} el saldo contra su estado de cuenta.`);
  const deAlguien = ['Tepeyac no cuadra.', 'Revisa el saldo de Fuentes.', 'Falta Casa Ley.'];
  const { salida } = python(['-c', guion, JSON.stringify([...honestas, ...deAlguien])]);
  // One comparison checks both directions: every honest sentence survives in its order, and the
  // three that name someone are gone, including the one whose name comes right after the label.
  assert.deepEqual(JSON.parse(salida), honestas);
  // Partido con letras que no se ven, el nombre de un cliente es el mismo; y en ellas no sale nada.
  assert.equal(revisar({ texto: 'No cuadra Bugam\u200bbilias' }).ok, false);
  // The invisible characters go in the context here, not in the text, because that part must come
  // back without them as well.
  const contexto = { ultimo: ['Se cerró\u{e0039}\u200c'] };
  assert.doesNotMatch(JSON.stringify(revisar({ texto: 'Así', contexto })), /[\u200c\u{e0039}]/u);
  // Las palabras del segundo son de todos.
  const con = `${regla} En Aceros Tepeyac no cuadra. Falta Papelera Blanca del Centro. A Casa Ley se le vende, se le debe a Juntos con la Tierra y se le compra a Cuentas con la Gente.`;
  const { quitar } = revisar({ texto: con, sola: true });
  // The rule's own terms must still pass beside the unknown names. Joining words such as "del" or
  // "con la" stay inside a name, whereas the first company is reported as two separate words.
  assert.deepEqual(
    quitar.map(({ que }: { que: string }) => que),
    [
      'Aceros',
      'Tepeyac',
      'Papelera Blanca del Centro',
      'Casa Ley',
      'Juntos con la Tierra',
      'Cuentas con la Gente',
    ],
  );
});

test('lo que agrega la aplicación se limpia sin preguntar, por renglones', () => {
  // What should remain of the six lines below. The second and third, with a known client and a
  // figure, disappear whole; the other four stay with the offending piece replaced by «dirección»
  // or "…".
  const bien = [
    '09:00:01 sat:comparar: falló (no contesta «dirección»)',
    '09:00:04 falló 0x80070005 …',
    '09:00:05 falló …',
    '09:00:06 Claude Code falló con …',
  ];
  // The fourth line hides a company name as hexadecimal after a real error code: the short code
  // has to stay and the long run has to go.
  const ultimo = [
    '09:00:01 sat:comparar: falló (no contesta https://nube.mx/v1)',
    '09:00:02 falló CAJA',
    "09:00:03 no convirtió '1,234,567.00'",
    `09:00:04 falló 0x80070005 0x${Buffer.from('Aceros Tepeyac').toString('hex')}`,
    '09:00:05 falló 2012 3456 7890',
    '09:00:06 Claude Code falló con Papelera Blanca del Centro',
  ];
  // motivo mentions a person, and the whole key is expected to vanish instead of being masked like
  // the log lines.
  const datos = { varemo: '0.1.0', compu: 'sin faltas', motivo: 'Laura Campos la apagó' };
  const diagnostico = { origen: 'comentario', datos, preparar: [], app: ultimo };
  const dicho = revisar({ texto: 'No abre', contexto: { version: '0.1.0', ultimo }, diagnostico });
  const { motivo: _, ...quedan } = datos;
  // quitados is 2 for the two dropped lines of the context. Masked lines don't add to it, nor does
  // what is removed from the diagnostico.
  assert.deepEqual(
    [dicho.contexto, dicho.quitados, dicho.diagnostico],
    [{ version: '0.1.0', ultimo: bien }, 2, { ...diagnostico, datos: quedan, app: bien }],
  );
  const aparte = ['diagnostico', '--desde', '-', '--json', ...TRABAJOS];
  const solo = programa('comentarios.py', aparte, { entrada: diagnostico }).dicho;
  // Cleaned on its own, the diagnostico comes out identical, but now its own removals count: two
  // lines plus motivo make 3.
  assert.deepEqual(solo, { ok: true, diagnostico: dicho.diagnostico, quitados: 3 });
});

test('una imagen se lee antes de salir, y lo que dice varias veces se dice una; si no se puede, no se da por buena', async () => {
  // The first paragraph is harmless and lies outside #suyo, so removing that block later leaves a
  // picture that still has text to read. Inside it, the company appears twice, once split over two
  // lines.
  const { ventana, ver, cerrar } = await abrirPagina({
    ancho: 900,
    alto: 300,
    estilos: 'body { font: 13px sans-serif; margin: 20px }',
    cuerpo:
      '<p>El papel 500 no abre en la versión 0.1.0</p><div id="suyo"><p>COMERCIALIZADORA<br>EJEMPLO</p><p>Saldo por cobrar: $1,234,567.89</p><p>Comercializadora Ejemplo, S.A. de C.V.</p></div>',
  });
  const captura = join(casa, 'captura.png');
  try {
    writeFileSync(captura, await ventana.foto());
    const { quitar } = revisar({ texto: 'No abre', captura });
    // The two appearances give a single entry, in the spelling of the first, with the line break
    // read as a space. Neither 500 nor the version number is reported.
    assert.deepEqual(quitar, [
      { que: 'COMERCIALIZADORA EJEMPLO', donde: 'captura', porque: 'es el nombre de un cliente' },
      { que: '$1,234,567.89', donde: 'captura', porque: 'parece una cifra de un cliente' },
    ]);
    await ver("document.querySelector('#suyo').remove()");
    writeFileSync(captura, await ventana.foto());
    assert.equal(revisar({ texto: 'No abre', captura }).captura, true);
  } finally {
    await cerrar();
  }
  // The file exists but can't be decoded as an image. That must end in an error, unlike a path
  // that no longer exists, where the comment goes on without its picture.
  writeFileSync(captura, 'esto no es una imagen');
  assert.match(revisar({ texto: 'No abre', captura }).error, /^No se pudo leer la imagen/);
  // Se borró mientras esperaba: el comentario sale sin ella.
  assert.equal(revisar({ texto: 'No abre', captura: join(casa, 'no está.png') }).captura, false);
});

test('se manda una vez, aunque se repita; la nube lo revisa también', async () => {
  const nube = await abrirNube(join(casa, 'nube'));
  const mandados = join(casa, 'mandados.jsonl');
  // envio identifies one sending, and repeating it means trying the same one again. The call is
  // awaited, unlike programa, which leaves this process's event loop free while the program runs.
  const enviar = async (texto: string, envio: string) => {
    const entorno = { VAREMO_NUBE: nube.config, VAREMO_COMENTARIOS: mandados, VAREMO_ENVIO: envio };
    const entrada = { tipo: 'sugerencia', texto, captura: null, contexto: { version: '0.1.0' } };
    const args = ['enviar', '--desde', '-', '--json', ...TRABAJOS];
    return (await programaAparte('comentarios.py', args, { entorno, entrada })).dicho;
  };
  try {
    const folio = { ok: true, id: 'C-001', folio: 'C-001' };
    assert.deepEqual(await enviar('Que abra antes', 'uno'), folio);
    // Same text and same envio, so the first folio is expected again and no second line in the log
    // of sent comments.
    assert.deepEqual(await enviar('Que abra antes', 'uno'), folio);
    const [renglon, ...otros] = readFileSync(mandados, 'utf8').trim().split('\n');
    assert.equal(otros.length, 0);
    // The date changes on every run, so it is taken out and only checked to be parseable. The
    // strict comparison of the rest also shows that the context isn't written to the log.
    const { fecha, ...anotado } = JSON.parse(renglon!);
    assert.ok(Date.parse(fecha));
    assert.deepEqual(anotado, {
      id: 'C-001',
      folio: 'C-001',
      tipo: 'sugerencia',
      texto: 'Que abra antes',
    });
    // Esperó días, y mientras ese nombre pasó a ser de un cliente.
    const deAqui = await enviar('Que abra antes el de Comercializadora Ejemplo', 'dos');
    // An undefined nube means the stop happened on this side, before the cloud had any say.
    assert.deepEqual([deAqui.quitar.length, deAqui.nube], [1, undefined]);
    // The digits 990000 would give month 00 and day 00, unlike the identifiers in the earlier
    // rows. Here it is the cloud that objects, and nube tells so.
    const deAlla = await enviar('Que abra antes ABCD990000XYZ', 'tres');
    assert.deepEqual([deAlla.quitar[0].que, deAlla.nube], ['ABCD990000XYZ', true]);
    // The setting lasts until it is changed, so it governs each sending from here on. With a
    // problem in the cloud the comment isn't accepted, but it is marked as waiting.
    nube.falla = 'problema';
    const conProblema = await enviar('Que cierre antes', 'cuatro');
    assert.deepEqual([conProblema.ok, conProblema.espera], [false, true]);
    // Pudo llegar: se queda en la fila, y con su nombre de envío la nube lo cuenta una vez.
    nube.falla = 'cortada';
    assert.equal((await enviar('Que avise antes', 'seis')).por, 'sin_conexion');
  } finally {
    await nube.cerrar();
  }
  // This has to come after the close in finally: with nobody listening, the answer is the same
  // sin_conexion as when the connection was cut halfway.
  assert.equal((await enviar('Que cierre antes', 'cinco')).por, 'sin_conexion');
});
