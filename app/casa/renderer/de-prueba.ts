// La página completa, como la ve una persona, con lo que conteste cada prueba.
import { join } from 'node:path';
import { abrirPagina, type Prueba } from '../../../escritorio/pagina_de_prueba.ts';
import { armarEsqueleto } from '../../../herramientas/esqueleto.mjs';
import { paraVer } from '../../cimientos/marco/comun/letra.ts';
import type { RenglonDeAuditoria } from '../../cimientos/nucleo/comun/registros.ts';
import { comoTrabajo } from '../../cimientos/nucleo/principal/estado.ts';
import { RAIZ } from '../../cimientos/nucleo/principal/lugares.ts';
import { normalizar, paraPantalla } from '../../fila/rutina/comun/horario.ts';
import { vistaPlan } from '../../fila/turnos/comun/plan/vista.ts';

export type { Prueba };
export type Contesta = Record<string, (...argumentos: never[]) => unknown>;

/** Todo lo que la página pide o escucha al abrir. */
const NADA = Object.fromEntries(
  [
    'accesos',
    'accesosDe',
    'accesosDeCopia',
    'agenda',
    'alAccesos',
    'alAclaracion',
    'alAuditorias',
    'alCambioCuenta',
    'alClaudeCode',
    'alEnergia',
    'alFallaActualizacion',
    'alFallaMandada',
    'fallaActualizacion',
    'alPausaAntivirus',
    'alAvanceLinux',
    'alEstadoPaquetes',
    'estadoPaquetes',
    'antivirusCarpeta',
    'alEntrando',
    'alAvanceCopia',
    'alCambiarPermisos',
    'alEvento',
    'alFolioDiagnostico',
    'alFondoCopia',
    'alEsperandoSesion',
    'alLetra',
    'alLeyes',
    'alLimites',
    'alPasoAlta',
    'alAcceso',
    'alRed',
    'alRespaldo',
    'alSalioClaude',
    'alAvisoRutina',
    'alTocaRutina',
    'alSatAvance',
    'alSatFin',
    'alTomaLlego',
    'alTomarCaptura',
    'alTuyo',
    'alNombreAuditoria',
    'alOnedrive',
    'alLlegarAplicacion',
    'alPedidos',
    'alCopias',
    'alCambiarSinFirma',
    'alVersion',
    'alVista',
    'alPerderVista',
    'alVisor',
    'antesDeCambiar',
    'calidadDespacho',
    'capacitacion',
    'copiaDeFondo',
    'claudeCode',
    'compus',
    'copiaDeFondo',
    'cuentaClaude',
    'cuentasOneDrive',
    'disco',
    'ejemplo',
    'encargados',
    'equipos',
    'guia',
    'honorarios',
    'lecciones',
    'leyes',
    'limites',
    'memoriaChica',
    'onedrive',
    'pausarPreparacion',
    'piezasCompu',
    'personas',
    'pila',
    'preparacionCortada',
    'reanudar',
    'queCambio',
    'red',
    'respaldo',
    'satEstado',
    'semana',
    'sinSocio',
    'tiempo',
    'tomaEstado',
    'tomaRecibir',
    'version',
    'visor',
  ].map(miembro => [miembro, () => null]),
);

/** `guion` corre después de encender la página, que ya entró al panel. */
export function abrirTodo(contesta: Contesta = {}, guion = ''): Promise<Prueba> {
  const esqueleto: string = armarEsqueleto(join(RAIZ, 'app/casa/renderer/esqueleto'));
  return abrirPagina({
    seDeja: true,
    cuerpo: esqueleto.slice(esqueleto.indexOf('<body>') + 6, esqueleto.indexOf('</body>')),
    estilos: '@import "./casa/renderer/estilos/estilos.css";',
    guion: `import './casa/renderer/app.ts';
      import { mostrar as verVista } from './cimientos/marco/renderer/vistas.ts';
      verVista('asistente');
      window.$ = s => document.querySelector(s);
      window.textos = s => [...document.querySelectorAll(s)].map(e => e.textContent);
      window.seVe = s => $(s).checkVisibility();
      window.estilo = (s, cual) => getComputedStyle($(s))[cual];
      ${guion}`,
    varemo: {
      ...NADA,
      auditoria: () => null,
      auditorias: () => ({ actual: null, auditorias: [] }),
      auditoriasDelDespacho: () => [],
      revisarCompu: () => ({ faltas: [] }),
      linuxEstado: () => ({ activo: false, listo: true }),
      ayuda: () => ({ correo: 'soporte@varemo.invalid', aviso: null }),
      entrada: () => ({ yaVio: true, sinCuenta: false, veCopias: false, hojaCopia: false }),
      cuenta: () => ({ sinNube: true, resumen: 'Sin despacho conectado' }),
      celulares: () => ({ mios: [], otros: [], todos: false, epoca: 1 }),
      glosario: () => ({ terminos: [] }),
      planClaude: () => vistaPlan(null, 'max_5x', null, null),
      rutina: () => paraPantalla(normalizar(null)),
      letra: () => paraVer('grande', 'normal'),
      ...contesta,
    },
  });
}

export const auditoria = (
  empresa: string,
  ejercicio: string,
  mas: Partial<RenglonDeAuditoria> = {},
): RenglonDeAuditoria => ({
  trabajo: comoTrabajo(`/casa/${empresa}`),
  empresa,
  identidad: empresa,
  ejercicio,
  ejercicios: [ejercicio],
  existe: true,
  prueba: false,
  ejemplo: false,
  trabajando: false,
  cerrado: null,
  cerrados: {},
  firmas: {},
  ...mas,
});
