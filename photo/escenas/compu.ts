// Lo que le falta a una compu, en la pantalla que sale al abrir y en su aviso de arriba.

import { foto as delDisco } from '../../app/compu/disco/principal/ejemplo.ts';
import { GB, type LoMedido, revisar } from '../../app/compu/faltas/comun/revisar.ts';
import type { ComputerCheck } from '../../app/compu/faltas/comun/revision.ts';
import { foto } from '../../app/compu/faltas/principal/ejemplo.ts';
import { foto as deLinux } from '../../app/compu/linux/principal/ejemplo.ts';
import { type Corrida, conLateral, crearDice, enHoja, hasta, pantalla } from '../escena.ts';
import { enLasDos, type Marco, recorrido } from '../marco.ts';

const MAC: LoMedido = {
  ...{ plataforma: 'darwin', version: '14.6.1', memoria: 16 * GB, libre: 120 * GB },
  ...{ linuxListo: true, sonda: null, dias: 12, enAplicaciones: true },
  ...{ archivos: [], antivirus: [], paquetes: null, pausa: null },
};
const WINDOWS: LoMedido = {
  ...{ ...MAC, plataforma: 'win32', version: '10.0.22631', linuxListo: false },
  enAplicaciones: null,
  sonda: {
    ...{ hipervisor: false, firmware: false, arquitectura: 9, tipo: 2, memoria: 16 * GB },
    ...{ procesador: 'Intel(R) Core(TM) i5-1345U', fabricanteProcesador: 'GenuineIntel' },
    ...{ marca: 'Dell Inc.', modelo: 'Latitude 5440', sistema: 'Microsoft Windows 11 Pro' },
    antivirus: 'Windows Defender',
  },
};

const revisada = (medido: LoMedido): ComputerCheck => ({
  ...revisar(medido),
  avisado: false,
  linux: { activo: medido.plataforma === 'win32', listo: medido.linuxListo, wsl: null },
});

const PANTALLAS: [nombre: string, compu: LoMedido, dice: string][] = [
  ['compu', { ...MAC, memoria: 4 * GB, libre: 2.4 * GB }, 'Te quedan 2.4 GB libres en el disco'],
  ['compu-virtualizacion', WINDOWS, 'La virtualización está apagada'],
  ['compu-sin-python', { ...MAC, python: null }, 'Sin esto no puede seguir'],
  ['compu-aplicaciones', { ...MAC, enAplicaciones: false }, 'Moverlo a Aplicaciones'],
];

async function pantallas(corrida: Corrida, sufijo: '' | '-chica') {
  for (const [nombre, compu, dice] of PANTALLAS) {
    await corrida.js(suya => window.mostrarCompu(suya), revisada(compu));
    await pantalla(corrida, nombre, dice, sufijo);
  }
}

/** Una Mac en la que todo está bien, y una a la que le falta lo principal. */
async function tuCompu(corrida: Corrida) {
  const bien = foto.piezas;
  await enHoja(corrida, '#tucompu-boton', 'tucompu', () =>
    pantalla(corrida, 'tu-compu', 'Todo bien'),
  );
  foto.piezas = { ...bien, python: null, claude: null, libreoffice: '25.8.1', libreGB: 2.4 };
  await enLasDos(corrida, sufijo =>
    conLateral(corrida, () =>
      enHoja(corrida, '#tucompu-boton', 'tucompu', () =>
        pantalla(corrida, 'tu-compu-sin-python', 'Falta algo', sufijo),
      ),
    ),
  );
  foto.piezas = bien;
  await enHoja(corrida, '#tucompu-boton', 'tucompu', () =>
    hasta(corrida.js, `document.getElementById('tucompu-estado').textContent.startsWith('Lo')`),
  );
}

/** Una Mac con datos de clientes y el disco sin proteger: lo dice el panel y lo explica la cuenta. */
async function disco(corrida: Corrida) {
  const { js, clicEn } = corrida;
  delDisco.dice = 'FileVault is Off.';
  await js(() => window.mostrar('asistente'));
  await clicEn('#aviso-disco .aviso-cabeza');
  await enLasDos(corrida, async sufijo => {
    await js(() => document.querySelector('#aviso-disco')!.scrollIntoView());
    await pantalla(corrida, 'disco', 'Recordármelo en un mes', sufijo);
  });
  await enHoja(corrida, '#cuenta-boton', 'cuenta', async () => {
    await hasta(js, `document.getElementById('cuenta').innerText.includes('Sin proteger')`);
    await js(() => {
      const titulos = [...document.querySelectorAll('#cuenta h3')];
      titulos.find(h => h.textContent === 'Si se pierde esta compu')?.scrollIntoView();
    });
    await pantalla(corrida, 'cuenta-disco', 'Sin proteger');
  });
  await clicEn('#aviso-disco .boton-vidrio');
  crearDice('disco')(
    await hasta(js, `document.getElementById('aviso-disco').hidden`),
    '«Recordármelo en un mes» quita el aviso',
  );
  delDisco.dice = '';
  delDisco.hasta = null;
}

/** Mientras falte algo, el aviso de arriba se queda, lleva a arreglarlo y de ahí se regresa. */
async function suAviso(marco: Marco): Promise<void> {
  const { js, clicEn, dice, lee, pon } = marco;
  const AVISO = '#aviso-compu';
  const enVista = (vista: string) => marco.hasta(`vistaActual === '${vista}'`);
  const alPanel = async (que: ComputerCheck) => {
    await js(suya => window.mostrarCompu(suya), que);
    await js("mostrar('asistente')");
  };
  await alPanel({ ...revisada({ ...MAC, libre: 2.4 * GB }), avisado: true });
  await enLasDos(marco, sufijo =>
    pantalla(marco, 'aviso-compu', 'A tu compu le falta algo', sufijo),
  );
  const junto = await js(() => {
    const [aviso, boton] = ['aviso-compu', 'comentarios-boton'].map(id =>
      document.getElementById(id)!.getBoundingClientRect(),
    );
    return Math.abs(aviso!.top - boton!.top) < 8 && aviso!.right <= boton!.left;
  });
  dice(
    junto && (await lee(AVISO))?.texto === 'A tu compu le falta algo',
    'mientras le falte algo, arriba, junto a los comentarios, se queda «A tu compu le falta algo» (aunque ya se haya dicho «Seguir de todos modos»)',
  );
  await clicEn(AVISO);
  dice(
    (await enVista('compu')) &&
      (await lee('#compu-seguir'))?.texto === 'Volver' &&
      !(await lee(AVISO))?.seVe &&
      (await lee('#compu-faltas'))?.texto.includes('2.4 GB libres'),
    'con él se regresa a «¿Mi compu sirve?», con lo que falta y «Volver» (el aviso no sale ahí)',
  );
  await clicEn('#compu-seguir');
  dice(
    (await enVista('asistente')) && (await lee(AVISO))?.seVe,
    '«Volver» regresa al panel, y el aviso sigue',
  );

  await alPanel(revisada(MAC));
  pon(deLinux, { estado: { ...deLinux.estado, activo: true, listo: false } });
  await js("leerLinux().then(() => mostrar('asistente'))");
  const falta = await lee(AVISO);
  await clicEn(AVISO);
  dice(
    falta?.texto === 'Falta preparar tu compu' &&
      (await enVista('linux')) &&
      (await lee('#linux-principal'))?.texto === 'Preparar mi compu' &&
      (await lee('#linux-volver'))?.texto === 'Ahora no',
    'en Windows, con Linux sin preparar: «Falta preparar tu compu» lleva a «Preparar mi compu», con «Ahora no»',
  );
  await clicEn('#linux-volver');
  dice(await enVista('asistente'), '«Ahora no» regresa al panel');
  Object.assign(deLinux.estado, { activo: false, listo: true });
  await js("leerLinux().then(() => mostrar('asistente'))");
}

export const laCompu = recorrido({ nombre: 'compu', sinAuditoria: true }, async corrida => {
  await enLasDos(corrida, sufijo => pantallas(corrida, sufijo));
  const { js } = corrida;
  await suAviso(corrida);
  foto.antivirus = ['Windows Defender', 'Kaspersky Plus'];
  await js(() => window.mostrar('alta'));
  await pantalla(corrida, 'alta-antivirus', 'Kaspersky Plus revisa las conexiones cifradas:');
  foto.antivirus = [];
  await js(() => window.mostrar('asistente'));
  await tuCompu(corrida);
  await disco(corrida);
});
