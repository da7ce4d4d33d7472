// The fast Fourier transform, for tools that make and measure sound.
#pragma once

#include <cmath>
#include <cstddef>
#include <utility>
#include <vector>

namespace vantorel {

struct Fourier {
    // Plain numbers: the standard type checks each product for infinities.
    struct Complex {
        float real = 0, imaginary = 0;
    };
    using Line = std::vector<Complex>;

    static Complex Times(Complex a, Complex b) {
        return {a.real * b.real - a.imaginary * b.imaginary, a.real * b.imaginary + a.imaginary * b.real};
    }

    // The next power of two, which is what a line's length must be.
    static size_t LengthFor(size_t samples) {
        size_t length = 1;
        while (length < samples) length *= 2;
        return length;
    }

    static void Transform(Line& line) {
        const size_t length = line.size();
        for (size_t i = 1, j = 0; i < length; i++) {
            size_t bit = length / 2;
            for (; j & bit; bit /= 2) j ^= bit;
            j ^= bit;
            if (i < j) std::swap(line[i], line[j]);
        }
        const Line& circle = Circle(length);
        for (size_t half = 1; half < length; half *= 2) {
            const Complex* turn = &circle[half];
            for (size_t start = 0; start < length; start += 2 * half)
                for (size_t k = 0; k < half; k++) {
                    Complex& a = line[start + k];
                    Complex& b = line[start + k + half];
                    const Complex turned = Times(b, turn[k]);
                    b = {a.real - turned.real, a.imaginary - turned.imaginary};
                    a = {a.real + turned.real, a.imaginary + turned.imaginary};
                }
        }
    }

    static void Back(Line& line) {
        for (Complex& x : line) std::swap(x.real, x.imaginary);
        Transform(line);
        const float scale = 1 / static_cast<float>(line.size());
        for (Complex& x : line) x = {x.imaginary * scale, x.real * scale};
    }

private:
    // The turns of all steps behind one another: those of a step of `half` begin at `half`.
    static const Line& Circle(size_t length) {
        static Line circle(1);
        for (size_t half = circle.size(); half < length; half *= 2) {
            circle.resize(2 * half);
            for (size_t k = 0; k < half; k++) {
                const double angle = -3.14159265358979 * static_cast<double>(k) / static_cast<double>(half);
                circle[half + k] = {static_cast<float>(std::cos(angle)), static_cast<float>(std::sin(angle))};
            }
        }
        return circle;
    }
};

}  // namespace vantorel
