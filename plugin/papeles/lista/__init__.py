"""Los papeles de una auditoría, juntos: su programa de trabajo."""
