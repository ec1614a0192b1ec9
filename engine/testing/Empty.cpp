// Stands for the sources of a part that has only tests.
