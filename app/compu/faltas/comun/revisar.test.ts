import assert from 'node:assert/strict';
import { test } from 'node:test';
import { antivirusQueRevisa } from './antivirus.ts';
import { MAC as LA_MAC, WINDOWS as LA_WINDOWS, PIEZAS } from './ejemplo.ts';
import { GB, type LoMedido, revisar, yaSiguio } from './revisar.ts';
import type { WindowsProbe } from './windows.ts';

const MAC: LoMedido = { ...LA_MAC, python: PIEZAS.python! };
const DELL: WindowsProbe = { ...LA_WINDOWS.sonda!, firmware: true };
const WINDOWS: LoMedido = { ...LA_WINDOWS, sonda: DELL };
const titulos = (medido: LoMedido) => revisar(medido).faltas.map(({ titulo }) => titulo);

test('cada cosa que falta sale con su nombre, y nada más', () => {
  const casos: [LoMedido, string[]][] = [
    [MAC, []],
    [
      { ...MAC, memoria: 4 * GB, libre: 2.4 * GB },
      ['Tu compu tiene 4 GB de memoria', 'Te quedan 2.4 GB libres en el disco'],
    ],
    [{ ...MAC, memoria: 7.6 * GB }, []],
    [{ ...MAC, version: '12.7' }, ['Tu Mac tiene macOS 12.7']],
    [{ ...MAC, enAplicaciones: false }, ['Varemo no está en Aplicaciones']],
    [{ ...MAC, python: null }, ['Falta Python 3.14']],
    [WINDOWS, []],
    [{ ...WINDOWS, sonda: { ...DELL, firmware: false } }, ['La virtualización está apagada']],
    [
      { ...WINDOWS, sonda: { ...DELL, firmware: false, arquitectura: 12 } },
      ['Tu compu tiene un procesador ARM'],
    ],
    [
      { ...WINDOWS, sonda: { ...DELL, antivirus: 'Windows Defender | Kaspersky Plus' } },
      ['Kaspersky Plus revisa las conexiones cifradas'],
    ],
    [
      {
        ...WINDOWS,
        version: '10.0.18363',
        sonda: { ...DELL, sistema: 'Microsoft Windows 10 Pro' },
      },
      ['Tu compu tiene Windows 10 Pro (compilación 18363)'],
    ],
    // Windows reporta menos de lo instalado; con Linux listo se piden 3 GB, no 8.
    [{ ...WINDOWS, memoria: 7.4 * GB, sonda: { ...DELL, memoria: 8 * GB } }, []],
    [{ ...WINDOWS, memoria: 7.4 * GB, sonda: null }, []],
    [{ ...WINDOWS, memoria: 3.9 * GB, sonda: null }, ['Tu compu tiene 4 GB de memoria']],
    [{ ...WINDOWS, libre: 5 * GB }, ['Te quedan 5 GB libres en el disco']],
    [{ ...WINDOWS, libre: 5 * GB, linuxListo: true, sonda: null }, []],
    [{ ...WINDOWS, pausa: 'ESET' }, ['ESET sigue en pausa']],
  ];
  for (const [medido, esperado] of casos) assert.deepEqual(titulos(medido), esperado);
});

test('lo que no se pudo revisar no es una falta, y se sabe que no se revisó', () => {
  const nada = revisar({ ...WINDOWS, version: '', memoria: 0, libre: null, sonda: null });
  assert.deepEqual(nada.faltas, []);
  assert.deepEqual(nada.sinSaber, [
    'sistema',
    'procesador',
    'virtualizacion',
    'memoria',
    'espacio',
    'antivirus',
  ]);
  // La compu de una oficina que no deja leer esos datos no tiene la virtualización apagada.
  for (const callada of [{ hipervisor: null }, { firmware: null }]) {
    const sonda = { ...DELL, firmware: false, ...callada };
    const { faltas, virtualizacion } = revisar({ ...WINDOWS, sonda });
    assert.deepEqual([faltas, virtualizacion?.estado], [[], 'no-se']);
  }
  assert.deepEqual(revisar(MAC).sinSaber, []);
});

test('sólo no poder correr los programas detiene, y la firma dice qué se halló', () => {
  const vieja = { version: '3.13.2', certificados: null, adentro: false, ruta: '/x' };
  const sinPython = revisar({ ...MAC, python: vieja, libre: GB });
  assert.deepEqual([sinPython.bloquea, sinPython.firma], [true, 'espacio|python']);
  assert.match(sinPython.faltas[0]!.texto, /no responde \(el de esta compu es 3\.13\.2\)\./);
  const sinCertificados = revisar({ ...MAC, python: { ...vieja, version: '3.14.1' } });
  assert.deepEqual([sinCertificados.bloquea, sinCertificados.firma], [true, 'certificados']);
  assert.equal(revisar({ ...MAC, memoria: 4 * GB }).bloquea, false);
});

test('a quien escogió seguir no se le pregunta otra vez, aunque Windows no conteste; sí si algo cambió', () => {
  const sonda = { ...DELL, antivirus: 'Kaspersky Plus' };
  const medido = { ...WINDOWS, libre: GB, sonda };
  const { firma } = revisar(medido);
  assert.equal(firma, 'antivirus|espacio');
  const casos: [LoMedido, boolean][] = [
    [medido, true],
    [{ ...medido, sonda: null }, true],
    [{ ...medido, libre: 90 * GB }, false],
    [{ ...medido, memoria: GB, sonda: { ...sonda, memoria: GB } }, false],
  ];
  for (const [ahora, ya] of casos) assert.equal(yaSiguio(revisar(ahora), firma), ya);
  assert.equal(yaSiguio(revisar(medido), undefined), false);
});

test('quien administra la compu recibe qué compu es y dónde prender la virtualización', () => {
  const apagada = { ...DELL, firmware: false };
  const { virtualizacion } = revisar({ ...WINDOWS, sonda: apagada });
  assert.equal(virtualizacion?.marca, 'Dell');
  assert.equal(
    virtualizacion?.mensaje.split('\n')[1],
    'Compu: Dell Inc. Modelo de ejemplo · Procesador: Intel(R) Core(TM) i5 de ejemplo · Sistema: Windows 11 Pro (compilación 22631)',
  );
  const marcas: [string, string, string | null][] = [
    ['Microsoft Corporation', 'Surface Pro 9', 'Surface'],
    ['HP', 'EliteBook', 'HP'],
    ['Hewlett-Packard', 'ProDesk', 'HP'],
    ['ASUSTeK COMPUTER INC.', 'X515', 'ASUS'],
    ['Chph', '', null],
  ];
  for (const [marca, modelo, esperada] of marcas)
    assert.equal(
      revisar({ ...WINDOWS, sonda: { ...apagada, marca, modelo } }).virtualizacion?.marca,
      esperada,
    );
});

test('los archivos apartados por un antivirus nombran al que no es de Windows', () => {
  const archivos = ['plugin/a.py', 'windows/preparar_linux.sh', 'plugin/b.py'];
  const sonda = { ...DELL, antivirus: 'Windows Defender | Norton 360' };
  const [falta] = revisar({ ...WINDOWS, archivos, sonda }).faltas;
  assert.equal(
    falta?.texto,
    'A Varemo le faltan 3 archivos en esta compu (tu antivirus es Norton 360). Sin ellos no se puede preparar tu compu.',
  );
  assert.equal(falta?.paraLinux, true);
  assert.equal(antivirusQueRevisa(['Reset Tools', 'AVG AntiVirus FREE']), 'AVG AntiVirus FREE');
});
