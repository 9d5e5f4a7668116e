/*
 * Small dense matrix arithmetic on arrays that hold one row after the other. A_solve is built from
 * the other three: it transposes, multiplies, inverts and multiplies again. Sizes are passed along
 * with the arrays, and where they don't fit together the result is -1 and the output stays
 * untouched.
 */
#include <monbridge/colourmaths.h>

#include <new>
#include <vector>

int MatMult(const double* A, int rowsA, int columnsA, const double* B, int rowsB, int columnsB, double* C) {
    if (columnsA != rowsB)
        return -1;
    for (int i = 0; i < rowsA; ++i)
        for (int j = 0; j < columnsB; ++j) {
            double sum = 0;
            for (int k = 0; k < columnsA; ++k)
                sum += A[i * columnsA + k] * B[k * columnsB + j];
            // C must not overlap A or B, since their elements are still read for later sums.
            C[i * columnsB + j] = sum;
        }
    return 0;
}

void Trans(const double* A, int rows, int columns, double* transposed) {
    for (int i = 0; i < rows; ++i)
        for (int j = 0; j < columns; ++j)
            transposed[j * rows + i] = A[i * columns + j];
}

// Gauss-Jordan elimination in place, without pivoting.
void Invert(double* A, int size) {
    for (int k = 0; k < size; ++k) {
        double* const pivotRow = A + k * size;
        const double pivot = pivotRow[k];
        // The 1 takes the place of the identity's column, so the inverse grows inside A: a single
        // 4 becomes 1 and then 0.25. A pivot of 0 can't be divided by.
        pivotRow[k] = 1;
        for (int j = 0; j < size; ++j)
            pivotRow[j] /= pivot;
        for (int i = 0; i < size; ++i) {
            if (i == k)
                continue;
            double* const row = A + i * size;
            const double factor = row[k];
            row[k] = 0;
            for (int j = 0; j < size; ++j)
                row[j] -= factor * pivotRow[j];
        }
    }
}

// Least squares by the normal equations.
int A_solve(const double* A, int rowsA, int columnsA, const double* B, int rowsB, int columnsB, double* X) try {
    // Finds the X for which X * B comes closest to A, as A * B' * inverse(B * B'). Samples are
    // columns, and B needs at least as many independent ones as it has rows, or the product can't
    // be inverted.
    if (columnsA != columnsB || rowsA < 0 || rowsB < 0 || columnsB < 0)
        return -1;
    const std::size_t rows = rowsB;
    std::vector<double> transposed(rows * columnsB), product(rows * rowsA), gram(rows * rows);
    Trans(B, rowsB, columnsB, transposed.data());
    MatMult(A, rowsA, columnsA, transposed.data(), columnsB, rowsB, product.data());
    MatMult(B, rowsB, columnsB, transposed.data(), columnsB, rowsB, gram.data());
    Invert(gram.data(), rowsB);
    return MatMult(product.data(), rowsA, rowsB, gram.data(), rowsB, rowsB, X);
} catch (const std::bad_alloc&) {
    return -1;
}
