// La lista, siempre al día, de las carpetas de todas las auditorías de esta compu. La lee el plugin cada
// vez que un asistente quiere abrir algo, así que también cuida la que se agregó mientras trabajaba.
// Vive con los datos de la aplicación, donde ningún asistente lee ni escribe.

import { realpathSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { FallaDeCarpeta } from '../../../../cimientos/carpetas/principal/fallas.ts';
import { esRegistro, textos } from '../../../../cimientos/nucleo/comun/formas.ts';
import type { Alta } from '../../../../cimientos/nucleo/comun/registros.ts';
import {
  apartarDanado,
  escribirEntero,
  leerJsonYa,
  nuncaSeLeera,
} from '../../../../cimientos/nucleo/principal/archivos.ts';
import { archivoAlDia } from '../../../../cimientos/nucleo/principal/herencia.ts';
import type { Registro } from '../../../../cimientos/nucleo/principal/registro.ts';
import { crearCasaVaremo } from '../../../../cimientos/programas/principal/casa.ts';
import { estaEn } from '../../../../cimientos/rutas/principal/dentro.ts';
import { PEGADO } from '../adjuntos/subir.ts';
import { espejosDe, modoTrabajo } from '../proceso/modo_trabajo.ts';
import { carpetaConfig } from '../proceso/rastro.ts';
import { rutaTemporal } from '../proceso/temporal.ts';
import { rutaClaude } from '../programa/claude.ts';
import type { Equipo } from '../programa/equipo.ts';
import { versionSabida } from '../programa/sabida.ts';
import { discos, hayCaja, taparJuntas } from './caja.ts';
import { conSuLugar } from './lugares.ts';
import type { AlDia, CarpetasDeAuditoria } from './registro.ts';

const SIN_LA_LISTA = 'Ahora no se puede saber qué carpetas son de otros clientes.';

/**
 * También el permiso del OneDrive del despacho, con qué se sella lo que decide una persona, el rastro que las sesiones dejan en Claude Code y lo temporal.
 */
const deLaAplicacion = (equipo: Equipo, entorno: NodeJS.ProcessEnv): string[] => {
  const temporal = rutaTemporal(equipo);
  return [
    equipo.sistema.datos,
    equipo.sistema.entorno.VAREMO_MICROSOFT ||
      join(crearCasaVaremo(equipo.sistema, equipo.linux)(), 'microsoft'),
    equipo.sistema.entorno.VAREMO_SELLOS ||
      join(crearCasaVaremo(equipo.sistema, equipo.linux)(), 'sellos.json'),
    join(carpetaConfig(entorno, equipo), 'projects'),
    // Las fotos que pegaron las versiones anteriores.
    join(realpathSync(tmpdir()), `${PEGADO}*`),
    ...(temporal ? [temporal] : []),
  ];
};

/** La misma lista, por si `archivoAlDia` se daña: de las que se quitaron, y de las de un disco desconectado, no se sabe por otro lado. */
const copia = (datos: string): string => join(datos, 'vedado.json');

/** Si un momento no se deja leer, falla: sin ella, un asistente abriría lo de otros clientes. */
export function leerAlDia(datos: string): AlDia {
  const leida = leerJsonYa(archivoAlDia(datos), ({ code }) => {
    throw new FallaDeCarpeta(SIN_LA_LISTA, code);
  });
  const leido = leida ?? leerJsonYa(copia(datos));
  const { aplicacion, auditorias, tapan } = esRegistro(leido) ? leido : {};
  return {
    aplicacion: textos(aplicacion),
    auditorias: (Array.isArray(auditorias) ? auditorias : []) as CarpetasDeAuditoria[],
    tapan: textos(tapan),
  };
}

/** Para abrir un asistente: si no se pudo hacer, como con el disco lleno, no abre. La que se hizo nunca está vacía. */
export function exigirAlDia(datos: string): AlDia {
  const lista = leerAlDia(datos);
  if (lista.aplicacion.length === 0) throw new FallaDeCarpeta(SIN_LA_LISTA);
  return lista;
}

/** Como `leerAlDia`. La que nunca se dejará leer se aparta, o ya no abriría ningún asistente; la que alguien retiene no se deja. */
function leerOApartar(datos: string): AlDia {
  try {
    return leerAlDia(datos);
  } catch (falla) {
    if (!nuncaSeLeera(falla as FallaDeCarpeta)) throw falla;
    apartarDanado(archivoAlDia(datos));
    return leerAlDia(datos);
  }
}

/** Las carpetas que nombra el alta, menos la que tenga adentro a la de trabajo. */
export const carpetasDe = (alta: Alta | null, trabajo: string): string[] =>
  [...Object.values(alta?.ejercicios ?? {}), ...Object.values(alta?.fuera ?? {})]
    // Una dañada no deja a las demás sin cerrar.
    .flatMap(ejercicio => textos(Object.values(ejercicio?.carpetas ?? {})))
    .filter(carpeta => !estaEn(carpeta, trabajo));

interface Piezas {
  equipo: Equipo;
  plugin: string;
  entorno(): NodeJS.ProcessEnv;
  registro: Pick<Registro, 'leerAlta' | 'leerRegistro'>;
}

/** Contesta cómo poner la lista al día; cada vez termina cuando ya está escrita. */
export function crearAlDia({ equipo, plugin, entorno, registro }: Piezas): () => Promise<void> {
  const { sistema, linux } = equipo;
  const comoLaSesion = <T>(valor: T): T => (linux.activo() ? linux.deWindows(valor) : valor);

  /** Si su alta no contesta, siguen valiendo las carpetas que ya se le conocían. */
  async function deAuditoria(carpeta: string, antes: AlDia): Promise<CarpetasDeAuditoria> {
    const trabajo = comoLaSesion(carpeta);
    const alta = await registro.leerAlta(carpeta).catch(() => null);
    const propias = await conSuLugar([carpeta, espejosDe(carpeta)], equipo);
    if (!alta) {
      const sabida = antes.auditorias.find(una => una.trabajo === trabajo);
      const { carpetas = [], nombres = [], cliente = [], equipo = [] } = sabida ?? {};
      return { trabajo, propias: comoLaSesion(propias), carpetas, nombres, cliente, equipo };
    }
    const carpetas = comoLaSesion(await conSuLugar(carpetasDe(alta, carpeta), equipo));
    const anos = Object.values(alta.ejercicios ?? {});
    return {
      trabajo,
      propias: comoLaSesion(propias),
      carpetas,
      nombres: textos([alta.empresa, alta.identidad, ...textos(alta.se_llamo)]),
      cliente: comoLaSesion(textos(anos.map(uno => uno?.carpetas?.cliente))),
      equipo: comoLaSesion(textos(anos.map(uno => uno?.carpetas?.equipo))),
    };
  }

  async function armar(): Promise<void> {
    const base = entorno();
    const antes = leerOApartar(sistema.datos);
    const { recientes } = registro.leerRegistro();
    const [caja, aplicacion, ...vivas] = await Promise.all([
      hayCaja(equipo, base),
      conSuLugar(deLaAplicacion(equipo, base), equipo),
      ...recientes.map(carpeta => deAuditoria(carpeta, antes)),
    ]);
    const trabajos = new Set(vivas.map(({ trabajo }) => trabajo));
    // Quitarla de la lista no borra su carpeta: sigue siendo de otro cliente.
    const quitadas = antes.auditorias
      .filter(({ trabajo }) => !trabajos.has(trabajo))
      .map(({ trabajo, propias, carpetas }) => ({ trabajo, propias, carpetas }));
    const auditorias = [...vivas, ...quitadas];
    const ocupa = [sistema.casa, sistema.datos, plugin, rutaClaude(equipo), realpathSync(tmpdir())];
    const lista: AlDia = {
      aplicacion: comoLaSesion(aplicacion),
      auditorias,
      tapan: taparJuntas(
        auditorias.map(una => [...una.propias, ...una.carpetas]),
        comoLaSesion(textos(ocupa)),
        discos(equipo),
      ),
    };
    const version = await versionSabida(equipo, base);
    const sesiones = recientes.map(async (carpeta, i) => {
      const una = vivas[i]!;
      const donde = { plugin, carpeta, vedado: una.carpetas, entorno: base, caja, lista };
      const modo = await modoTrabajo(donde, equipo);
      const entorno = { ...modo.entorno, ...(version && { VAREMO_CLAUDE_CODE: version }) };
      una.sesion = { ajustes: modo.ajustes, entorno: comoLaSesion(entorno) };
    });
    await Promise.all(sesiones);
    const texto = JSON.stringify(lista);
    await escribirEntero(archivoAlDia(sistema.datos), texto, { modo: 0o600 });
    await escribirEntero(copia(sistema.datos), texto, { modo: 0o600 }).catch(() => {});
  }

  let ultima: Promise<void> = Promise.resolve();
  return () => {
    // De una en una: la que se pidió después ya ve el último cambio.
    ultima = ultima.catch(() => {}).then(armar);
    return ultima;
  };
}
