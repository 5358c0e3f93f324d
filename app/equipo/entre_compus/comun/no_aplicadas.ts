// Lo que una persona decidió aquí de algo de otra compu, y allá no se aplicó: qué era, y qué vale en su lugar.
import { citado } from '../../../cimientos/texto/comun/comillas.ts';
import { porQueNo } from './estado.ts';
import { lista } from './quien.ts';
import type { Espera, NoAplicada } from './registros.ts';

const DEL_PAPEL: Readonly<Record<string, string>> = {
  aprobar: 'Aprobar',
  corregir: 'Corregir',
  instruir: 'Instruir',
  calificar: 'Calificar',
  llego: 'Revisar si ya llegó lo de',
  aclarar: 'Aclarar lo que le falta a',
  hacer: 'Hacer',
  mejorar: 'Mejorar',
};
const DICHO: Readonly<Record<string, string>> = {
  asi: 'Así',
  si: 'Sí',
  no: 'No',
  bien: 'Está bien',
  platica: 'Tu mensaje',
};

function queDecidio({ clase, eleccion, id, texto, titulo }: NoAplicada): string {
  // Lo de toda la auditoría ya viene con sus palabras.
  if (clase === 'de_todas') return titulo ?? '';
  if (clase === 'papel') return `${DEL_PAPEL[eleccion] ?? 'Lo de'} ${citado(titulo || id)}`;
  return `“${DICHO[eleccion] ?? texto ?? ''}” en ${titulo ? citado(titulo) : id}`;
}

export const noAplicadas = (espera: Espera | null | undefined) =>
  lista(espera?.no_aplicadas).map(una => ({
    id: una.rid,
    compu: una.compu ?? '',
    fecha: una.fecha,
    ejercicio: una.ejercicio,
    que: queDecidio(una),
    escribio: una.clase === 'papel' || una.eleccion === 'platica' ? una.texto || null : null,
    porque: porQueNo(una.razon, 'Cambió en su compu'),
  }));
