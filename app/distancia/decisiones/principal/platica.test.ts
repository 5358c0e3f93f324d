import assert from 'node:assert/strict';
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { setTimeout as pausa } from 'node:timers/promises';
import { programaAparte } from '../../../../plugin/de-prueba.ts';
import {
  armarCasa,
  oido,
  sistemaDePrueba,
} from '../../../asistente/sesiones/principal/de-prueba.ts';
import { crearLinux } from '../../../cimientos/linux/principal/crear.ts';
import { crearEstado } from '../../../cimientos/nucleo/principal/estado.ts';
import { YA_SE_DECIDIO } from '../../../dudas/platicas/comun/puente_aclaraciones.ts';
import { crearAclaraciones } from '../../../dudas/platicas/principal/crear.ts';
import type { RegistroDeCopia } from '../../mirar/comun/registros.ts';
import { crearMandar } from './mandar.ts';
import { crearPlaticas } from './platica.ts';

const casa = await armarCasa();
const sistema = sistemaDePrueba(casa);
const linux = crearLinux(sistema);
const vistas = join(casa.raiz, 'vistas');
const carpeta = join(vistas, 'una');
const escribir = (nombre: string, dicho: object) =>
  writeFileSync(join(carpeta, nombre), JSON.stringify(dicho));
for (const una of ['_control', 'calculado']) mkdirSync(join(carpeta, una), { recursive: true });
const copia = { empresa: 'e'.repeat(32), compu: 'c'.repeat(32), ejercicio: '2026' };
escribir('VISTA.json', { solo_ver: true, empresa: 'Añil', ejercicio: '2026', huellas: copia });
escribir('_control/correcciones.json', {
  correcciones: [
    // La cita de un documento de la empresa: ningún papel entregado es ése.
    {
      id: 'C3',
      estado: 'espera_socio',
      que: 'Quitar la renta',
      aviso: { tipo: 'cifra', texto: 'Es otra.', fuente: 'Recibos de arrendamiento.pdf, página 2' },
    },
    {
      id: 'C5',
      estado: 'espera_socio',
      que: 'Bajar la renta',
      aviso: { tipo: 'cifra', texto: 'Es otra.', fuente: 'El papel “Arrendamiento.xlsx”, hoja 2' },
    },
    {
      id: 'C4',
      estado: 'espera_socio',
      que: 'Quitar la reserva',
      origen: 'papel',
      aviso: {
        tipo: 'norma',
        texto: 'No cuadra con la integración de gastos pagados por anticipado.',
        fuente: 'Contrato de arrendamiento.pdf',
      },
    },
  ],
});
const archivo = 'Contrato de arrendamiento.pdf';
escribir('calculado/entregas.json', [
  // Sus nombres también vienen en el aviso, y no son su fuente.
  { id: 'b'.repeat(32), archivo: 'Integración de gastos pagados por anticipado (AGENTE).xlsx' },
  { id: 'd'.repeat(32), archivo: 'Arrendamiento (AGENTE).xlsx' },
  { id: 'a'.repeat(32), archivo, rubro: '5', papel: 'Otro' },
]);

async function hasta(listo: () => boolean, que: string): Promise<void> {
  for (let vez = 0; !listo(); vez++) {
    assert.ok(vez < 3000, `no llegó: ${que}`);
    await pausa(10);
  }
}

function compu(puede = true) {
  const estado = crearEstado();
  const preguntas: string[][] = [];
  const evidencia = join(casa.raiz, 'llegó.pdf');
  writeFileSync(evidencia, 'PDF');
  const aclaraciones = crearAclaraciones({
    sistema,
    linux,
    estado,
    foto: false,
    anotar() {},
    entorno: () => sistema.entorno,
    registro: { leerAlta: async () => ({}) } as never,
    conAdjuntos: null as never,
    sesiones: { cuentaListaParaClientes: async () => true } as never,
    alLimite: null,
    alContestar: null,
    pendientes: null,
    correccion: null,
    distancia: { abrir: d => platicas.abrir(d), acabar: id => platicas.acabar(id) },
  });
  const platicas = crearPlaticas({
    sistema,
    linux,
    anotar() {},
    entorno: () => sistema.entorno,
    cada: 20,
    gracia: 500,
    carpetaDeCopias: () => vistas,
    casaVaremo: () => join(casa.raiz, 'llaves'),
    esperarYo: async () => ({ personaId: 'p1' }) as never,
    panelDe: async () =>
      ({
        soloVer: { carpeta },
        correcciones: { esperaSocio: [{ id: 'C4' }], decide: { puede } },
      }) as unknown as RegistroDeCopia,
    sesiones: () => aclaraciones,
    async programa(nombre, args, { conEntorno } = {}) {
      if (nombre === 'distancia.py') {
        const { dicho, falla } = await programaAparte(nombre, args, { entorno: conEntorno! });
        return { codigo: falla === null ? 0 : 1, salida: falla ?? JSON.stringify(dicho) };
      }
      preguntas.push([...args]);
      const llego = preguntas.length > 3 ? { estado: 'listo', ruta: evidencia } : {};
      return { codigo: 0, salida: JSON.stringify(args[0] === 'pedir' ? { id: 'r1' } : llego) };
    },
  });
  return { platicas, aclaraciones, preguntas };
}
const guardadas = () => readdirSync(join(casa.raiz, 'datos', 'platicas'));
const abrir = (suya: ReturnType<typeof compu>) =>
  suya.aclaraciones.respuestas.abrirPlaticaDistancia({ copia, correccion: 'C4' }) as Promise<{
    id: string;
  } | null>;

test('se platica lejos de la auditoría, con su evidencia, y al acabar no queda nada', async () => {
  const suya = compu();
  const abierta = await abrir(suya);
  assert.ok(abierta);
  const { id } = abierta;
  const lugar = suya.platicas.carpetaDe(id)!;
  assert.match(readFileSync(join(lugar, 'C4.md'), 'utf8'), /Quitar la reserva[\s\S]*No cuadra/);
  assert.equal(await suya.aclaraciones.respuestas.enviarAclaracion({ id, texto: '¿Qué?' }), true);
  const llego = join(lugar, 'evidencia', archivo);
  await hasta(() => existsSync(llego), 'la evidencia');
  await hasta(
    () => oido(casa).some(({ texto }) => texto.startsWith('[Evidencia] Ya llegó')),
    'el aviso al asistente',
  );
  assert.equal(statSync(llego).mode & 0o222, 0);
  assert.deepEqual(suya.preguntas[0]!.slice(2), [
    '--empresa',
    copia.empresa,
    '--compu',
    copia.compu,
    '--papel',
    'a'.repeat(32),
  ]);

  // Aunque esté contestando.
  await suya.aclaraciones.respuestas.enviarAclaracion({ id, texto: 'No me contestes' });
  await Promise.all([suya.platicas.acabar(id), suya.platicas.acabar(id)]);
  assert.equal(suya.platicas.carpetaDe(id), null);
  assert.deepEqual(guardadas(), []);
  const proyectos = join(casa.raiz, 'config', 'projects');
  const rastros = existsSync(proyectos) ? readdirSync(proyectos, { recursive: true }) : [];
  assert.deepEqual(
    rastros.filter(uno => String(uno).includes(id)),
    [],
  );
});

test('quien confirma lo que concluyó y cierra su hoja enseguida también decidió', async () => {
  const { platicas, ...suya } = compu();
  const { id } = (await abrir({ platicas, ...suya }))!;
  let llevaba = false;
  const decidir = crearMandar({
    platicas,
    copias: {
      copiaParaDecidir: async () => ({ ...copia, carpeta }),
      pedidos: async () => [],
    } as never,
    quienFirma: async () => ({ presentacion: '' }) as never,
    quienLleva: () => 'la compu de Ana',
    async distancia(_, { entrada = '' } = {}) {
      await pausa(50);
      llevaba = existsSync(JSON.parse(entrada).platica);
      return { codigo: 0, salida: JSON.stringify({ id: 'd1' }) };
    },
    programa: null as never,
    normal: '',
    pasoHecho() {},
    alCambiar() {},
  });
  const como = { tipo: 'pedir', objeto: { correccion: 'C4' }, texto: 'El contrato' } as const;
  const sale = decidir({ ...como, copia, platica: id });
  await Promise.all([sale, platicas.acabar(id)]);
  assert.equal(llevaba, true);
  assert.deepEqual(guardadas(), []);
});

test('de un documento de la empresa no se trae, como si fuera él, un papel que se llama parecido', async () => {
  const evidenciaDe = async (id: string) => {
    const args = ['platica', `--correccion=${id}`, `--copia=${carpeta}`, '--json'];
    args.push(`--salida=${join(casa.raiz, 'otra')}`);
    const entorno = { VAREMO_VISTAS: vistas };
    return (await programaAparte('distancia.py', args, { entorno })).dicho.evidencia;
  };
  assert.equal(await evidenciaDe('C3'), null);
  // El asistente cita los suyos sin su marca.
  assert.equal((await evidenciaDe('C5')).id, 'd'.repeat(32));
});

test('no se abre si ya no le toca decidirla, y lo que quedó de otra vez se borra al abrir', async () => {
  assert.equal(await abrir(compu(false)), null);
  const suya = compu();
  // La decidió alguien más mientras la leía.
  assert.deepEqual(await suya.platicas.abrir({ copia, correccion: 'C3' }), {
    error: YA_SE_DECIDIO,
  });
  const abierta = await abrir(suya);
  // La aplicación se cerró de golpe.
  const sobra = join(casa.raiz, 'datos', 'platicas', 'b'.repeat(36));
  mkdirSync(sobra, { recursive: true });
  await suya.platicas.borrarLasDeAntes();
  assert.deepEqual(guardadas(), [abierta!.id]);
  await suya.platicas.acabar(abierta!.id);
});
