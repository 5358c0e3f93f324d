// Lo que el despacho suele encontrar en empresas del mismo giro: de cada hallazgo, sólo su área y de qué clase es.
import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';
import { esNumero } from './formas.ts';
import { palabra, type Tono } from './sector.ts';

export interface Encontrado {
  titulo: string;
  rubro: string;
  chip: string;
  tono: Tono;
  veces: unknown;
}

export interface Aprendido {
  estado: string;
  texto: string;
  filas: Encontrado[];
  empresas: number;
  nivel?: string;
  codigo?: string;
  nombre?: string;
}

const SIN_RUBRO = 'sin rubro';

function rubroDe(rubro: string, nombre: string): string {
  if (!rubro || rubro === SIN_RUBRO) return 'Sin rubro';
  return nombre ? `${rubro} · ${nombre}` : rubro;
}

export function aprendidoParaVer(dicho: unknown): Aprendido | null {
  if (!esRegistro(dicho) || !dicho.estado) return null;
  const [estado, texto] = [palabra(dicho.estado), palabra(dicho.texto)];
  const empresas = esNumero(dicho.empresas) ? dicho.empresas : 0;
  if (estado !== 'listo') return { estado, texto, filas: [], empresas };
  const filas = registros(dicho.hallazgos)
    .filter(({ tipo }) => tipo)
    .map(uno => {
      const en = esNumero(uno.empresas) ? uno.empresas : 0;
      return {
        titulo: palabra(uno.tipo),
        chip: `En ${en} de ${empresas}`,
        veces: uno.veces,
        rubro: rubroDe(palabra(uno.rubro), palabra(uno.rubro_nombre)),
        tono: en * 2 > empresas ? ('espera' as const) : ('' as const),
      };
    });
  const [nivel, codigo, nombre] = [dicho.nivel, dicho.codigo, dicho.nombre].map(palabra) as [
    string,
    string,
    string,
  ];
  return { estado, texto, filas, empresas, nivel, codigo, nombre };
}
