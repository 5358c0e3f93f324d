"""Las incorrecciones que la empresa no ha corregido, contra la materialidad, y lo que concluye de ellas quien firma (NIA 450)."""
