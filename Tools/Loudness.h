// How loud a sound is to the ear, for tools that make and measure sound.
#pragma once

#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

namespace vantorel {

// LUFS by the broadcasters' rule (ITU-R BS.1770), for one ear after the other.
class Loudness {
public:
    explicit Loudness(int rate) : rate(rate) {
        // The head makes high tones louder: a shelf of 4 dB from 1.7 kHz on. Very low ones are hardly heard.
        const double k = std::tan(3.14159265358979 * 1681.974450955533 / rate), q = 0.7071752369554196;
        const double high = std::pow(10, 3.999843853973347 / 20), middle = std::pow(high, 0.4996667741545416);
        const double a0 = 1 + k / q + k * k;
        shelf = {(high + middle * k / q + k * k) / a0, 2 * (k * k - high) / a0, (high - middle * k / q + k * k) / a0,
                 2 * (k * k - 1) / a0, (1 - k / q + k * k) / a0};
        const double w = std::tan(3.14159265358979 * 38.13547087602444 / rate), p = 0.5003270373238773;
        const double b0 = 1 + w / p + w * w;
        rumble = {1, -2, 1, 2 * (w * w - 1) / b0, (1 - w / p + w * w) / b0};
    }

    // Sound that reaches both ears counts twice: add it twice.
    void AddEar(std::span<const float> samples) {
        Section first = shelf, second = rumble;
        power.resize(std::max(power.size(), samples.size()));
        for (size_t i = 0; i < samples.size(); i++) {
            const double x = second.Run(first.Run(samples[i]));
            power[i] += x * x;
        }
    }

    double Whole() const { return Of(0, power.size()); }
    // The loudest 0.4 seconds.
    double Loudest() const {
        const size_t window = std::min(power.size(), static_cast<size_t>(0.4 * rate));
        double highest = -120;
        for (size_t from = 0; from + window <= power.size(); from += std::max<size_t>(1, window / 8))
            highest = std::max(highest, Of(from, window));
        return highest;
    }

private:
    struct Section {
        double b0, b1, b2, a1, a2, x1 = 0, x2 = 0, y1 = 0, y2 = 0;
        double Run(double x) {
            const double y = b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
            x2 = x1;
            x1 = x;
            y2 = y1;
            y1 = y;
            return y;
        }
    };

    double Of(size_t from, size_t length) const {
        double sum = 0;
        for (size_t i = from; i < from + length; i++) sum += power[i];
        return length == 0 || sum <= 0 ? -120 : -0.691 + 10 * std::log10(sum / static_cast<double>(length));
    }

    int rate;
    Section shelf{}, rumble{};
    std::vector<double> power;
};

}  // namespace vantorel
