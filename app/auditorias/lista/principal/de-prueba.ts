// Lo que comparten las pruebas y la medida del alta.
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { crearLinux } from '../../../cimientos/linux/principal/crear.ts';
import type { AltaForm } from '../../../cimientos/nucleo/comun/alta.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { EscritorioDePrueba } from '../../../cimientos/nucleo/principal/de-prueba.ts';
import { crearEstado } from '../../../cimientos/nucleo/principal/estado.ts';
import { RAIZ } from '../../../cimientos/nucleo/principal/lugares.ts';
import { crearRegistro } from '../../../cimientos/nucleo/principal/registro.ts';
import { leerSistema } from '../../../cimientos/nucleo/principal/sistema.ts';
import { crearProgramas } from '../../../cimientos/programas/principal/crear.ts';
import { elegirInterprete } from '../../../cimientos/programas/principal/interprete.ts';
import { crearAlta, type PiezasDelAlta } from './alta.ts';
import { crearAuditorias } from './auditorias.ts';

/** Una compu con su casa, sus carpetas y los programas de verdad. */
export function compu(mas: Partial<PiezasDelAlta> = {}) {
  // Every folder this test computer creates itself hangs from this temporary one.
  const casa = carpetaPasajera();
  // Creates the folder and any missing parents, then returns its path; asking twice for the same
  // one does no harm.
  const carpeta = (...partes: string[]) => {
    const ruta = join(casa, ...partes);
    mkdirSync(ruta, { recursive: true });
    return ruta;
  };
  const datos = carpeta('datos');
  // Only the path is fixed here; the file does not exist until ponerAlDia writes it.
  const vedado = join(datos, 'vedado.json');
  const base = leerSistema(datos);
  // The overrides come after the spread of base.entorno, so they win over whatever the real
  // environment holds, and VAREMO_TRABAJOS points inside casa.
  const sistema = {
    ...base,
    recursos: RAIZ,
    entorno: {
      ...base.entorno,
      VAREMO_TRABAJOS: join(casa, 'Varemo'),
      VAREMO_VEDADO_AL_DIA: vedado,
    },
  };
  const linux = crearLinux(sistema);
  const { escritorio, ventana, pedido } = new EscritorioDePrueba();
  // One object is shared by crearAuditorias, crearAlta and the test, so when an audit is opened
  // the test sees estado.carpeta change. Copying it again for one of them would break that link.
  const estado = { ...crearEstado(), ventana };
  const bitacora: string[] = [];
  const anotar = (texto: string) => void bitacora.push(texto);
  const registro = crearRegistro({ datos, linux });
  const auditorias = crearAuditorias({
    registro,
    estado,
    escritorio,
    legajos: async () => ({ cerrados: {} }),
    // With nobody following, opening or removing an audit changes the registry and estado but
    // notifies no one.
    siguen: () => [],
    anotar,
  });
  const { respuestas } = crearAlta({
    foto: false,
    estado,
    escritorio,
    anotar,
    programa: crearProgramas({ sistema, linux, interprete: elegirInterprete(sistema), anotar })
      .programa,
    auditorias: auditorias.listaAuditorias,
    agregarAuditoria: auditorias.agregarAuditoria,
    carpetaAlcanzable: registro.carpetaAlcanzable,
    // Rewrites the whole file from the current recientes, so an audit that was removed drops out.
    // An audit at /c/Varemo/Acme yields the pair /c/Varemo/Acme and "/c/Varemo/Acme (espejos)".
    async ponerAlDia() {
      const suyas = registro.leerRegistro().recientes;
      const propias = suyas.map(ruta => ({ propias: [ruta, `${ruta} (espejos)`] }));
      writeFileSync(vedado, JSON.stringify({ auditorias: propias }));
    },
    ...mas,
  });
  // The client and team folders are created on disk even when suya replaces those paths, because
  // the defaults are evaluated before the spread.
  const forma = (empresa: string, suya: Partial<AltaForm> = {}): AltaForm => ({
    empresa,
    ejercicio: '2026',
    cliente: carpeta('Clientes', empresa),
    equipo: carpeta('Equipo', empresa),
    legajo: null,
    trabajo: null,
    ...suya,
  });
  // The direct function, which takes a path and skips the folder dialog and the check for an alta.
  const { abrirAuditoria } = auditorias;
  return {
    ...respuestas,
    abrirAuditoria,
    registro,
    casa,
    carpeta,
    forma,
    estado,
    pedido,
    bitacora,
  };
}
