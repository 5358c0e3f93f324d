/*
 * Checks the cleaning of diagnostics from raw text to what the person sees. The fixtures go
 * through nombresDe to get the names to hide, armar receives them with the same lines through
 * several inputs, and each result is compared with the lines that must vanish, be masked or stay.
 * The account name and computer name take a separate path, through privados and limpiar. The last
 * tests cover the trimming of long preparation logs and the preview built by paraVer. The fixtures
 * are shared by the tests and are not changed by them.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { armar, limpiar, ultimaCorrida } from './armar.ts';
import { ejemplo } from './ejemplo.ts';
import { nombresDe, privados, usuarioLinux } from './nombres.ts';
import { paraVer } from './ver.ts';

/**
 * The first row puts two short names in the same cell: nombresDe takes each ("...") out as a name
 * of its own, then splits what is left at the comma, which gives «Fletes Imaginados del Bajío»
 * without its company type.
 */
const FICHA = `# Ficha

| Dato | |
|---|---|
| Razón social | Fletes Imaginados del Bajío, S.A. de C.V. ("Fletes FIB") ("La Flecha") |
| RFC | FIB141201LM2 |
| Domicilio fiscal | León |
`;
/**
 * Covers the different places a name can come from: the alta, the office team, a signer inside a
 * year, and a ficha's file name, with its extension in capitals. A person also yields their first
 * two words, so «Ana Solís Peña» gives «Ana Solís». The entry with a null alta must be skipped
 * without failing.
 */
const nombres = nombresDe([
  {
    alta: {
      empresa: 'Comercializadora Ejemplo S.A. de C.V.',
      despacho: { equipo: ['Ana Solís Peña'], nombre: ['Peña y Asociados, S.C.'] },
      ejercicios: { 2026: { firmaron: [{ nombre: 'Óscar Villaseñor' }] } },
    },
    fichas: [{ nombre: 'EMPRESA_Fletes del Bajío.MD', texto: FICHA }],
  },
  { alta: null, fichas: [] },
]);
const cuenta = { usuario: 'Ana Solis', compu: 'LAP-ANA.local' };

test('de los clientes de esta compu no sale nada, como sea que venga escrito', () => {
  // Order matters here: the first 20 lines must disappear whole, while the last 10 stay with their
  // private part masked. The index 20 used below and the expected counts depend on that split, so
  // a new line has to go in the right group.
  const secretos = [
    'no cuadra Comercializadora Ejemplo en bancos',
    'NO CUADRA COMERCIALIZADORA EJEMPLO SA DE CV',
    'abre fletes_imaginados-del-bajio.xlsx',
    'GET https://www.fletesimaginadosdelbajio.mx/ 200',
    'le toca a La Flecha',
    'en fletesimaginadosdelbajio2026 no hay',
    'lo hizo ana solis: terminó',
    'antes la firmaba oscar villasenor',
    'de PEÑA Y ASOCIADOS',
    'el RFC FIB141201LM2 no está, ni nis030226jk4',
    'el saldo es 1,234,567.89 y no cuadra',
    'faltan $ 8900',
    // Como los dice un programa.
    'saldo = 4250234.0 y 35234.5',
    'la cuenta 0123412345 de PEPJ850312HDFRRN09',
    `${'a'.repeat(280)} Fletes Imaginados del Bajío`,
    // Lo que ya venía cortado a la mitad de un nombre.
    `${'a '.repeat(145)}en Fletes Ima`,
    'no abrió Comercializadora Eje',
    // Con los acentos como claves, y en contra.
    'en Fletes Imaginados del Baj\\u00edo no hay, ni en Fletes%20Imaginados%20del%20Baj%C3%ADo',
    'lo hizo Ana Sol\\xeds',
    'el saldo es -4250234',
    // Lo que va en una ruta, entre comillas o en un correo se tapa, y el renglón se queda.
    'no abre D:\\Clientes\\Fletes (Norte)\\Nómina (1) Juan Pérez.xlsx',
    'no abre /mnt/d/Clientes/Fletes del Bajío/Nómina Juan Pérez.xlsx',
    'no abre d:/Clientes/Juan Pérez.xlsx',
    'no abre \\\\servidor\\Clientes\\Juan Pérez',
    'no abre "Nómina Juan Pérez.xlsx" ni «Juan Pérez»',
    'le escribió a juan.perez@fletes.com.mx',
    'FileNotFoundError: Nómina de Juan Pérez.xlsx',
    "KeyError: 'Juan Pérez' de “Norte 234”",
    'BadZipFile: NIS030226JK4202612BN.zip',
    'sobra {NIS030226JK4}',
  ];
  // The same list enters as app, as one preparar text with Windows line ends, and as corrida, so
  // each route has to clean alike.
  const { diagnostico, quitados } = armar({
    origen: 'instalar',
    nombres,
    cuenta,
    app: secretos,
    preparar: secretos.join('\r\n'),
    datos: { mensaje: secretos[0], motivo: secretos[20], otra: 'Juan Pérez' },
    falla: secretos[1],
    corrida: secretos,
  });
  const dicho = JSON.stringify(diagnostico);
  // Searching the serialized diagnostic catches a leak in any field. The fragment 234 stands for
  // the amounts, the account number and «Norte 234» at once.
  assert.doesNotMatch(
    dicho,
    /ejemplo|fletes|baj[ií]o|flecha|solis|oscar|asociados|FIB14|nis03|234|8900|pepj|juan|p[eé]rez|norte/i,
  );
  // The motivo is the line at index 20: its whole path goes, spaces and parentheses included, and
  // the words before it remain.
  assert.deepEqual(diagnostico.datos, { motivo: 'no abre «ruta»' });
  assert.equal(diagnostico.app.length, 10);
  // 20 lines dropped in each of three lists make 60; the other 2 come from the single values given
  // in falla and datos. Masked lines do not count as removed.
  assert.equal(quitados, 20 * 3 + 2);
});

test('lo que no es de nadie se queda', () => {
  // Near misses: «Comercializadoras y Ejemplos» holds the letters of a client's name but not its
  // whole words, and the sizes, versions and error codes look like amounts without being money.
  const quedan = [
    'varemo: paso 4',
    'Comercializadoras y Ejemplos aparte',
    'bajó 1,234,567 kB de 12,345.6 MB en 3 s',
    'Windows 10.0.26100.4061, Python 3.14.2',
    'ShipIt: Failed to move',
    'wsl --install --no-distribution: -2147024891',
    "KeyError: 'saldo_final', 'pdfinfo' y 'NoneType', a las 1760451234.123",
  ];
  const { diagnostico, quitados } = armar({ nombres, actualizador: quedan, corrida: quedan });
  assert.deepEqual([diagnostico.actualizador, diagnostico.corrida, quitados], [quedan, quedan, 0]);
  // Con las listas vacías: sólo esas dos están siempre.
  assert.deepEqual(armar({ origen: 'nadie', datos: { salida: 0, codigo: null } }).diagnostico, {
    origen: 'comentario',
    datos: { salida: '0' },
    preparar: [],
    app: [],
  });
  assert.deepEqual(armar({ shipit: ['ShipIt[12:34] No such file'] }).diagnostico.shipit, [
    'ShipIt No such file',
  ]);
  const clientes = ['Despacho Peña', 'Servicios del Sur'];
  for (const falla of [
    'Se detuvo en “Python y sus paquetes”.',
    'No está la llave de tu despacho.',
    'No se pudo conectar con el servicio.',
  ])
    assert.equal(armar({ falla, nombres: clientes }).diagnostico.falla, falla);
  // With a capital letter the last word is no longer an ordinary one, so «Servicios», 9 letters
  // and the start of a client's name, is enough to drop the line.
  assert.equal(armar({ falla: 'No abrió Servicios.', nombres: clientes }).quitados, 1);
  // The last two words, «despacho pe», are 11 characters and begin «despacho pena», so the final
  // period does not save this line.
  assert.equal(armar({ falla: 'No abrió Despacho Pe.', nombres: ['Despacho Peña'] }).quitados, 1);
});

test('la cuenta de la persona y su compu no se leen, ni cortadas', () => {
  const lista = privados(cuenta);
  // The patterns refuse a letter, digit, hyphen or underscore on either side, which is why
  // «lap-ana-2» and «banana solis» stay. In the last case the name crosses the length limit, and
  // the piece left at the cut must go too.
  const casos = [
    ['entró ANA SOLIS a lap-ana.local', 'entró «usuario» a «compu».local'],
    ['la de Linux es anasolis', 'la de Linux es «usuario»'],
    ['lap-ana-2 y banana solis', 'lap-ana-2 y banana solis'],
    [`${'x'.repeat(294)} Ana Solis`, 'x'.repeat(294)],
  ];
  for (const [dicho, sale] of casos) assert.equal(limpiar(dicho, lista).trim(), sale);
  const cuantos = (usuario: string) => privados({ usuario }).length;
  // «Al» counts once because its Linux form, «al», is already seen. «A» is too short, and its
  // Linux form falls back to «varemo», which is a common name and gives nothing.
  assert.deepEqual(['Administrador', 'Al', 'A', 'Root'].map(cuantos), [0, 1, 0, 0]);
  const deLinux = ['José Ñu', '3com', 'Root', 'Ú', 'x'.repeat(40)].map(usuarioLinux);
  assert.deepEqual(deLinux, ['josenu', 'c3com', 'varemo', 'varemo', 'x'.repeat(31)]);
});

test('de la preparación sale la última vez; de una muy larga, cómo empezó y su final', () => {
  const corrida = (cual: string, cuantos: number) =>
    [`== ${cual} ==`, ...Array.from({ length: cuantos - 1 }, (_, i) => `${cual} ${i}`)].join(
      '\r\n',
    );
  assert.deepEqual(ultimaCorrida(`${corrida('una', 5)}\n\n${corrida('otra', 3)}`), [
    '== otra ==',
    'otra 0',
    'otra 1',
  ]);
  const larga = ultimaCorrida(corrida('larga', 250));
  // The 250 lines are a header and «larga 0» to «larga 248». Keeping the header plus the last 199
  // gives 200, so the second line is «larga 50».
  assert.deepEqual([larga.length, larga[0], larga[1]], [200, '== larga ==', 'larga 50']);
});

test('la persona ve todo lo que sale, con su nombre', () => {
  const { diagnostico } = ejemplo('respaldo');
  const previa = paraVer(diagnostico, { quitados: 2, revisor: true });
  assert.equal(previa.titulo, 'El respaldo de esta compu');
  // One row per datos key proves that each key of the example has a label in CAMPOS and a
  // non-empty value; paraVer silently leaves out the others.
  assert.equal(previa.filas.length, Object.keys(diagnostico.datos).length);
  assert.deepEqual(
    previa.filas.slice(-2).map(([rotulo]) => rotulo),
    ['Código', 'Qué pasó'],
  );
  assert.match(previa.nota, /^Se quitaron 2 renglones .* Ya lo revisó tu compu/);
  assert.equal(paraVer(null), null);
});
