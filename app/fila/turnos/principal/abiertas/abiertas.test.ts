import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { test } from 'node:test';
import { rutaDePowerShell } from '../../../../../escritorio/powershell.ts';
import { carpetaPasajera } from '../../../../cimientos/nucleo/principal/archivos.ts';
import { lasQueMas, tamano } from './juntar.ts';
import { crearAbiertas } from './leer.ts';
import { deMac } from './mac.ts';
import { deWindows } from './windows.ts';

const MB = 2 ** 20;
const dichas = (apps: readonly { nombre: string; tamano: string }[] | null) =>
  apps?.map(una => `${una.nombre} ${una.tamano}`);

test('se dicen las tres que más ocupan, juntando las que se llaman igual', () => {
  const grupos = { Excel: 149, Word: 150, Zoom: 640, Chrome: 900, Teams: 500 };
  const lista = Object.entries(grupos).map(([nombre, mb]) => ({ nombre, bytes: mb * MB }));
  assert.deepEqual(dichas(lasQueMas([...lista, { nombre: 'Chrome', bytes: 124 * MB }])), [
    'Chrome 1.0 GB',
    'Zoom 640 MB',
    'Teams 500 MB',
  ]);
  assert.deepEqual(dichas(lasQueMas(lista.slice(0, 2))), ['Word 150 MB']);
  assert.deepEqual(
    [5, 1023.9, 2150].map(mb => tamano(mb * MB)),
    ['10 MB', '1020 MB', '2.1 GB'],
  );
});

test('en la Mac no sale la aplicación, ni Claude Code, ni la terminal que lo tiene abierto', () => {
  const app = (
    n: number,
    nombre: string,
    pid: number,
    id: string,
    paquete: string,
    tipo = 'Foreground',
  ) =>
    `${n}) "${nombre}" ASN:0x0-0x1${n}:\n    bundleID="${id}"\n    bundle path="${paquete}"\n    pid = ${pid} type="${tipo}" flavor=3`;
  const lsappinfo = [
    app(1, 'Finder', 10, 'com.apple.finder', '/System/Library/CoreServices/Finder.app'),
    app(2, 'Terminal', 20, 'com.apple.Terminal', '/Applications/Terminal.app'),
    app(3, 'Google Chrome', 30, 'com.google.Chrome', '/Applications/Google Chrome.app'),
    app(4, 'Google Chrome', 52, 'com.google.Chrome', '/Applications/Google Chrome.app'),
    app(5, 'Safari', 60, 'com.apple.Safari', '/Applications/Safari.app'),
    app(6, 'Ayudante', 70, 'x', '/Applications/Ayudante.app', 'UIElement'),
    app(7, 'Ventana de Java', 80, '', ''),
    app(8, 'Google Chrome', 32, 'com.google.Chrome', '/Applications/Google Chrome.app'),
  ].join('\n');
  const procesos: [pid: number, ppid: number, ruta: string, memoria: string][] = [
    [10, 1, '/System/Library/CoreServices/Finder.app/Contents/MacOS/Finder', '900M'],
    [20, 1, '/Applications/Terminal.app/Contents/MacOS/Terminal', '900M'],
    [21, 20, '/Users/ana/.local/share/claude/versions/2.1.0', '2G'],
    [30, 1, '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome', '300M+'],
    [31, 30, '/usr/bin/ayuda', '102400K'],
    [32, 1, '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome', '50M'],
    // La ventana de la aplicación corre en el mismo navegador que usa la persona.
    [51, 1, '/Applications/Varemo.app/Contents/MacOS/node', '200M'],
    [52, 51, '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome', '900M'],
    [60, 1, '/Applications/Safari.app/Contents/MacOS/Safari', '100M'],
    [61, 1, '/System/Library/Frameworks/WebKit.framework/WebContent', '1.5G'],
    [70, 1, '/Applications/Ayudante.app/Contents/MacOS/Ayudante', '900M'],
    [80, 1, '/usr/bin/java', '200M-'],
  ];
  const ps = procesos.map(([pid, ppid, ruta]) => `  ${pid}  ${ppid}  501 ${ruta}`).join('\n');
  // El de Java es para otro procesador.
  const numero = (pid: number) => (pid === 80 ? '80*' : pid);
  const top = `PID  MEM\n${procesos.map(([pid, , , mem]) => `${numero(pid)}  ${mem}  `).join('\n')}`;
  assert.deepEqual(dichas(deMac({ lsappinfo, ps, top }, { pid: 51, uid: 501 })), [
    'Safari 1.6 GB',
    'Google Chrome 450 MB',
    'Ventana de Java 200 MB',
  ]);
});

test('en Windows cada proceso cuenta para quien lo abrió de verdad', () => {
  const proceso = (pid: number, ppid: number, nombre: string, mb: number, otros: object = {}) => ({
    pid,
    ppid,
    nombre,
    bytes: mb * MB,
    ruta: `C:\\Programas\\${nombre}`,
    ventana: false,
    descripcion: '',
    creado: pid,
    ...otros,
  });
  const procesos = [
    proceso(1, 0, 'explorer.exe', 900, { ruta: 'c:\\WINDOWS\\explorer.exe', ventana: true }),
    proceso(10, 1, 'excel.exe', 200, { ventana: true, descripcion: ' Microsoft Excel ' }),
    proceso(11, 10, 'complemento.exe', 100),
    proceso(20, 1, 'whatsapp.exe', 299),
    proceso(30, 1, 'onedrive.exe', 300),
    proceso(40, 1, 'varemo.exe', 100),
    proceso(41, 40, 'chrome.exe', 900, { ventana: true }),
    proceso(50, 1, 'vmmemWSL', 4000, { ventana: true }),
    proceso(60, 1, 'terminal.exe', 900, { ventana: true }),
    proceso(61, 60, 'claude.exe', 900),
    proceso(70, 1, 'msedgewebview2.exe', 900, { ventana: true }),
    // Su «padre» empezó después: sólo heredó el número del que ya acabó.
    proceso(5, 10, 'ZOOM.EXE', 160, { ventana: true }),
  ];
  const leer = (dato: unknown) => dichas(deWindows(JSON.stringify(dato), 40));
  assert.deepEqual(leer(procesos), ['Microsoft Excel 300 MB', 'onedrive 300 MB', 'ZOOM 160 MB']);
  assert.deepEqual(leer(procesos[4]), ['onedrive 300 MB'], 'uno solo llega sin lista');
  assert.deepEqual([deWindows('', 40), deWindows('Acceso denegado', 40)], [[], null]);
});

test('las de una espera de hace horas ya no se dicen', {
  skip: process.platform === 'win32',
}, async () => {
  const entorno = { SystemRoot: carpetaPasajera() };
  const powershell = rutaDePowerShell(entorno);
  mkdirSync(dirname(powershell), { recursive: true });
  const excel = {
    pid: 9,
    nombre: 'excel.exe',
    ruta: 'C:\\excel.exe',
    bytes: 900 * MB,
    ventana: true,
  };
  writeFileSync(powershell, `#!/bin/sh\ncat <<'FIN'\n${JSON.stringify(excel)}\nFIN\n`, {
    mode: 0o755,
  });
  let ahora = Date.now();
  const { apps, leerAbiertas } = crearAbiertas({ plataforma: 'win32', entorno }, () => ahora);
  await leerAbiertas();
  assert.deepEqual(dichas(apps()), ['excel 900 MB']);
  ahora += 3 * 3_600_000;
  assert.deepEqual(apps(), []);
});
